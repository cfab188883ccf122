/** The namespace that a qualified name has in a document. */
const fixed: Readonly<Record<string, string>> = {
  xml: 'http://www.w3.org/XML/1998/namespace',
  xmlns: 'http://www.w3.org/2000/xmlns/',
};

/** Null for a prefix that the node does not know. */
export function resolvePrefix(node: Node, qualifiedName: string): string | null {
  const prefix = qualifiedName.split(':')[0]!;
  return fixed[prefix.toLowerCase()] ?? node.lookupNamespaceURI(prefix);
}
