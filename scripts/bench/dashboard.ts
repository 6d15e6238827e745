/*
 * Times how long a dashboard takes to show its first card after the tap, once its questionnaire
 * has been filled with copied answers. The copies go straight into the stand's database before the
 * page opens, and the median of nine fresh loads is reported.
 */
import { join } from 'node:path'
import { openDatabase } from '../../server/db'
import { openBrowser, openPhone, openStand, people } from '../../e2e/stand'
import { follow } from './records'
import { median, type Figure } from './report'

/** Gives the demo questionnaire ten thousand answers, made of those it has. */
function fillAnswers(dataDir: string) {
  const db = openDatabase(join(dataDir, 'moravel.db'))
  // Joining with the numbers 1 to 333 repeats each answer 333 times beside the original: 30
  // answers would become 30 × 333 + 30 = 10,020.
  db.exec(`WITH RECURSIVE copy (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM copy WHERE n < 333)
    INSERT INTO entry (yuyueId, remark, extJson, dateAdd)
      SELECT yuyueId, remark, extJson, dateAdd FROM entry, copy
        WHERE yuyueId = (SELECT id FROM entryItem WHERE uid IS NOT NULL LIMIT 1)`)
  db.close()
}

export async function measure(): Promise<Figure[]> {
  const stand = await openStand()
  const browser = await openBrowser()
  try {
    fillAnswers(stand.dataDir)
    const page = await (await openPhone(browser, stand.url, people.first)).newPage()
    await page.addInitScript('globalThis.__name = (named) => named')
    const times: number[] = []
    for (let round = 0; round < 9; round++) {
      await page.goto('/pages/viewer/index')
      await page.locator('button.open').first().waitFor()
      await page.waitForLoadState('networkidle')
      times.push((await follow(page, 'button.open', '.page.shown section.card')).time)
    }
    return [
      { what: 'a dashboard over 10,000 answers', value: median(times), unit: 'ms', limit: 500 },
    ]
  } finally {
    await browser.close()
    await stand.stop()
  }
}
