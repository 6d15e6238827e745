/** So much of a colour, the rest being the theme's base. */
type Mixed = readonly [colour: string, share: number]
/**
 * A plain string goes into the styles as it stands; a pair is first mixed into the base.
 */
type Colour = string | Mixed

interface Theme {
  label: string
  base: string
  text: Colour
  panelText: Colour
  button: Colour
  active: Colour
  activeFill: Colour
}

const black = (share: number): Mixed => ['#000000', share]
/** Most themes differ by their base and the colour of what is chosen. */
const pale = (label: string, base: string, active: Mixed, fill: Mixed): Theme => ({
  label,
  base,
  text: black(0.5),
  panelText: black(0.5),
  button: fill,
  active,
  activeFill: fill,
})

/**
 * What follows a spread replaces what pale() set: paper gets darker text, and brown a black button
 * instead of its own fill. `satisfies` checks the entries yet keeps their keys, from which
 * ThemeName is made.
 */
const themes = {
  paper: {
    ...pale('纸', '#EBD6B1', ['#996600', 0.8], black(0.01)),
    text: black(0.7),
    panelText: black(0.7),
  },
  white: {
    label: '白',
    base: '#FAFAFA',
    text: '#303133',
    panelText: '#3A3A3A',
    button: black(0.05),
    active: '#2979ff',
    activeFill: 'color-mix(in srgb, #FFFFFF 90%, #2979ff)',
  },
  almond: pale('杏仁', '#FAF9DE', ['#999900', 0.8], black(0.03)),
  brown: {
    ...pale('秋叶', '#FFF2E2', ['#332211', 0.5], ['#332211', 0.03]),
    button: black(0.03),
  },
  carmine: pale('胭脂', '#FDE6E0', ['#442211', 0.5], black(0.01)),
  green: pale('青草', '#E3EDCD', ['#334411', 0.5], black(0.01)),
  blue: pale('海蓝', '#DCE2F1', ['#112266', 0.5], black(0.01)),
  purple: pale('葛紫', '#E9EBFE', ['#112266', 0.5], black(0.01)),
  grey: pale('银灰', '#EAEAEF', ['#000011', 0.5], black(0.03)),
} satisfies Record<string, Theme>

export type ThemeName = keyof typeof themes
/**
 * Own keys only: a stored 'toString' is no theme, though `in` would find it. Null is looked up as
 * 'null' and gives false, so the reader falls back to paper.
 */
export const isTheme = (name: string): name is ThemeName => Object.hasOwn(themes, name)
/**
 * The names come in the order in which the themes are written above.
 */
export const themeNames = Object.keys(themes) as ThemeName[]
export const themeLabel = (name: ThemeName) => themes[name].label

/**
 * black(0.05) on #FAFAFA gives 'color-mix(in srgb, #000000 5%, #FAFAFA)'. The activeFill of white
 * is already such a text and passes unchanged.
 */
const mix = (colour: Colour, base: string) =>
  typeof colour === 'string'
    ? colour
    : `color-mix(in srgb, ${colour[0]} ${colour[1] * 100}%, ${base})`

/** A theme's colours as the reader's styles name them. */
export function themeColours(name: ThemeName): Record<string, string> {
  const { base, text, panelText, button, active, activeFill }: Theme = themes[name]
  return {
    '--paper': base,
    '--ink': mix(text, base),
    '--swatch': mix(['#FFFFFF', 0.7], base),
    '--panel': mix(['#FFFFFF', 0.3], base),
    '--panel-ink': mix(panelText, base),
    '--knob': mix(button, base),
    '--muted': mix(black(0.1), base),
    '--active': mix(active, base),
    '--active-fill': mix(activeFill, base),
  }
}
