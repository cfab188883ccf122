/** `element('button.zq-button', { type: 'button' }, 'Save')`: an element with its classes, properties and content. */
type Properties = { readonly [name: string]: unknown };

export function element<Tag extends keyof HTMLElementTagNameMap>(
  description: Tag | `${Tag}.${string}`,
  properties: Properties = {},
  ...content: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const [tag, ...classes] = description.split('.');
  const made = document.createElement(tag!) as HTMLElementTagNameMap[Tag];
  made.classList.add(...classes);
  for (const [name, value] of Object.entries(properties)) {
    if (name in made) (made as any)[name] = value;
    else if (value !== undefined) made.setAttribute(name, String(value));
  }
  made.append(...content);
  return made;
}
