/** Options of a select, some of them in groups. */
export interface OptionGroup<Option> {
  readonly label: string;
  readonly options: readonly Option[];
}

export type SelectOptions<Option> = readonly (Option | OptionGroup<Option>)[];

export function isGroup<Option>(entry: Option | OptionGroup<Option>): entry is OptionGroup<Option> {
  return typeof entry === 'object' && entry !== null && 'options' in entry && Array.isArray(entry.options);
}

export function flatten<Option>(options: SelectOptions<Option>): readonly Option[] {
  return options.flatMap((entry) => (isGroup(entry) ? entry.options : [entry]));
}
