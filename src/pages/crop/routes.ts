/*
 * Makes four crop pages that differ only in path.
 */
import type { PageRecord } from '@/platform/pages'

export default ['avatar', 'logo', 'photo', 'picture'].map((kind) => ({
  path: `pages/crop/${kind}`,
  load: () => import('./CropPage.vue'),
})) satisfies PageRecord[]
