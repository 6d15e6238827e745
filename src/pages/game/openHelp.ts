import { openPage } from '@/platform/pages'
import type { Game } from '@/records/gameCatalogue'
import { globalData } from '@/settings/globalData'

/** The article that explains a game. */
export const openHelp = ({ helpid }: Pick<Game, 'helpid'>) =>
  openPage('/pages/help/detail', { id: helpid, cateId: globalData.thinkCateId_tamrix })
