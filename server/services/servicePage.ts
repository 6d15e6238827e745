/*
 * Builds a complete HTML page around a body that the caller provides, with the styles inline so
 * that it needs no other file. The title appears both in the browser's tab and as the heading,
 * with the note below it. The template escapes plain strings such as title and note, while the
 * body goes in as markup because it was itself made with `html`.
 */
import { html } from 'hono/html'

/**
 * Taken from the helper itself, as `html` may return a promise when something inside it is still
 * pending.
 */
type Html = ReturnType<typeof html>

/**
 * Without `refresh` the page stays as it was loaded; with it the browser asks for the same address
 * again after 5 seconds.
 */
interface ServicePage {
  title: string
  /** What the page stands in for, in one sentence. */
  note: string
  /** Loads the page again every few seconds. */
  refresh?: boolean
}

/** A page of a service that this server only simulates. */
export const servicePage = ({ title, note, refresh }: ServicePage, body: Html) =>
  html`<!doctype html>
    <html lang="zh-CN">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1" />
      ${refresh ? html`<meta http-equiv="refresh" content="5" />` : ''}
      <title>${title}</title>
      <style>
        body {
          margin: 0 auto;
          max-width: 480px;
          padding: 32px 16px;
          background: #f8f8f8;
          color: #303133;
          font:
            16px/1.5 system-ui,
            sans-serif;
          overflow-wrap: anywhere;
        }
        header,
        form,
        .sum {
          text-align: center;
        }
        h1 {
          margin: 0;
          font-size: 20px;
        }
        header p,
        time {
          color: #909399;
          font-size: 14px;
        }
        ul {
          padding: 0;
        }
        li,
        section {
          display: grid;
          gap: 4px;
          margin: 8px 0;
          padding: 16px;
          border-radius: 12px;
          background: #fff;
        }
        .sum strong {
          display: block;
          font-size: 40px;
        }
        form {
          display: grid;
          gap: 12px;
          margin: 16px 0 0;
        }
        button,
        .button {
          display: grid;
          place-items: center;
          text-decoration: none;
          min-height: 48px;
          border: 0;
          border-radius: 12px;
          background: #07c160;
          color: #fff;
          font: inherit;
          cursor: pointer;
        }
      </style>
      <header>
        <h1>${title}</h1>
        <p>${note}</p>
      </header>
      ${body}
    </html>`
