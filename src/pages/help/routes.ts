/*
 * Four paths share two components, one for the form and one for the list, both imported on demand.
 */
import type { PageRecord } from '@/platform/pages'

const form = () => import('./FeedbackForm.vue')
const list = () => import('./FeedbackList.vue')

export default [
  { path: 'pages/help/feedback', load: form },
  { path: 'pages/help/userFeedback', load: form },
  { path: 'pages/help/wenti', load: list },
  { path: 'pages/help/feedbacks', load: list },
] satisfies PageRecord[]
