import type { PageRecord } from '@/platform/pages'

export const routes: PageRecord[] = ['avatar', 'logo', 'photo', 'picture'].map((kind) => ({
  path: `pages/crop/${kind}`,
  title: '图片裁剪',
  load: () => import('./CropPage.vue'),
}))
