// What people do to a sheet. Each operation names cells by their keys and gives an edit that can be
// applied to any state of the sheet; when its cells are gone it changes nothing.
export * from './cellOps'
export * from './columnOps'
export * from './rowOps'
