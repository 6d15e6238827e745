import { computed, ref } from 'vue'
import { goBack } from '@/platform/pages'
import { GAME_FOLDER, MY_FOLDER, RECYCLE_FOLDER } from '@/records/cloudFolders'
import { binOf, findFolder, isThrownAway, pathTo, type Folder } from '@/records/folderTree'
import { useHasPlays } from '@/records/gamePlays'
import { useBackSteps } from '@/ui/useBackSteps'

/** The folder that is shown, the way to it, and the tabs of those at the top. */
export function useOpenFolder(tree: () => Folder) {
  const hasPlays = useHasPlays()
  const openId = ref<Folder['pid']>(MY_FOLDER)
  const folder = computed(() => {
    const found = findFolder(tree(), openId.value)
    return found && !isThrownAway(found) ? found : tree().children[0]!
  })
  const path = computed(() => pathTo(tree(), folder.value.id))
  const isBin = computed(() => folder.value.dirType === RECYCLE_FOLDER)
  const tabs = computed(() =>
    tree()
      .children.filter(({ dirType }) => dirType !== RECYCLE_FOLDER)
      .filter(({ dirType }) => dirType !== GAME_FOLDER || hasPlays.value)
      .map(({ id, title }) => ({ id, name: title })),
  )
  const tab = computed({
    get: () => tabs.value.findIndex(({ id }) => id === path.value[0]?.id),
    set: (at) => open(tabs.value[at]!.id),
  })

  function open(id: Folder['pid']) {
    openId.value = id
  }
  const toggleBin = () => open(isBin.value ? MY_FOLDER : binOf(tree()).id)

  // The way back leads out of the bin, and from a folder to the one above.
  const steps = computed(() => (isBin.value ? 1 : path.value.length - 1))
  const stepBack = () => (isBin.value ? toggleBin() : open(path.value.at(-2)!.id))
  useBackSteps(steps, stepBack)

  return {
    folder,
    path,
    isBin,
    tabs,
    tab,
    open,
    toggleBin,
    back: () => (steps.value ? stepBack() : goBack()),
    /** Out of a folder that was thrown away. */
    leave({ id, pid }: Folder) {
      if (openId.value === id) open(pid || MY_FOLDER)
    },
  }
}

export type OpenFolder = ReturnType<typeof useOpenFolder>
