/** The highlighter colours, as the text attribute `highlight` holds them. */

export const highlightOptions = [
  { value: 'yellowMarker', title: 'yellow' },
  { value: 'pinkMarker', title: 'pink' },
  { value: 'greenMarker', title: 'green' },
  { value: 'blueMarker', title: 'blue' },
] as const;

export const highlightNoneOption = { value: 'highlightNone', title: 'none' } as const;

export type HighlightValue = (typeof highlightOptions)[number]['value'] | typeof highlightNoneOption.value;
