/*
 * Lists the pages for certificates, applications and coach bases as records of address, optional
 * title and loader. Addresses don't mirror the folders: files in ./bases are reached under
 * pages/renzheng and those in ./apply under pages/apply, so moving a file changes only its import.
 */
import type { PageRecord } from '@/platform/pages'

/**
 * Individual and enterprise addresses share this loader and so open the same component. The import
 * sits inside a function and runs only when that is called.
 */
const baseForm = () => import('./bases/apply.vue')
const baseDetail = () => import('./bases/detail.vue')

export default [
  { path: 'pages/cert/index', title: '证书管理', load: () => import('./index.vue') },
  { path: 'pages/cert/addcert', title: '新增证书', load: () => import('./addcert.vue') },
  { path: 'pages/cert/searchcert', title: '认证查询', load: () => import('./searchcert.vue') },
  { path: 'pages/cert/search', title: '证书详情', load: () => import('./search.vue') },
  { path: 'pages/cert/mycert', title: '我的认证', load: () => import('./mycert.vue') },
  { path: 'pages/apply/list', title: '申请认证', load: () => import('./apply/list.vue') },
  { path: 'pages/apply/agreement', load: () => import('./apply/agreement.vue') },
  { path: 'pages/apply/apply', load: () => import('./apply/apply.vue') },
  { path: 'pages/apply/apply2', load: () => import('./apply/apply2.vue') },
  { path: 'pages/apply/selanli', title: '选择案例', load: () => import('./apply/selanli.vue') },
  { path: 'pages/apply/manage', title: '申请管理', load: () => import('./apply/manage.vue') },
  {
    path: 'pages/apply/applyDetail',
    title: '申请详情',
    load: () => import('./apply/applyDetail.vue'),
  },
  { path: 'pages/renzheng/individual', load: baseForm },
  { path: 'pages/renzheng/enterprise', load: baseForm },
  {
    path: 'pages/renzheng/manage',
    title: '审核教练基地',
    load: () => import('./bases/manage.vue'),
  },
  { path: 'pages/renzheng/individualDetail', load: baseDetail },
  { path: 'pages/renzheng/enterpriseDetail', load: baseDetail },
] satisfies PageRecord[]
