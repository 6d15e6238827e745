import { computed } from 'vue'

/** Texts of a list as something that fields can be bound to: they take over whole words only. */
export const fieldsOf = (texts: () => readonly string[], write: (texts: string[]) => unknown) =>
  computed(() =>
    texts().map((text, at) => ({
      get text() {
        return text
      },
      set text(typed) {
        write(texts().with(at, typed))
      },
    })),
  )
