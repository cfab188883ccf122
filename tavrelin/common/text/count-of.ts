/** "1 comment", "3 comments". */
export const countOf = (count: number, name: string): string => `${count} ${name}${count === 1 ? '' : 's'}`;
