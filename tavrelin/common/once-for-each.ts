/** Makes what belongs to an object the first time it is asked for; it lasts as long as the object. */
export function onceForEach<Owner extends object, Made>(make: (owner: Owner) => Made): (owner: Owner) => Made {
  const known = new WeakMap<Owner, Made>();
  return (owner) => {
    if (!known.has(owner)) known.set(owner, make(owner));
    return known.get(owner)!;
  };
}
