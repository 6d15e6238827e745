import { computed, inject, provide, type InjectionKey, type Ref } from 'vue'

const key: InjectionKey<Readonly<Ref<number>>> = Symbol('height above')

/** How much of the window the hosts' bars take: what stays while an embedded page scrolls lies below. */
export const useHeightAbove = () => inject(key, undefined)
export const provideHeightAbove = (height: () => number) => provide(key, computed(height))
