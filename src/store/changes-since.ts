/**
 * What a person has changed since their form was filled. Only that is written: the rest may have changed on another
 * phone meanwhile. Of fields that mean something only together, all are given as soon as one has changed.
 */
export function changesSince<Fields extends object>(
  before: Fields,
  now: Fields,
  together: readonly (keyof Fields)[] = [],
): Partial<Fields> {
  const isChanged = (name: keyof Fields) =>
    JSON.stringify(now[name]) !== JSON.stringify(before[name])
  const isAnyChanged = together.some(isChanged)
  const changes = { ...now }
  for (const name of Object.keys(now) as (keyof Fields)[]) {
    if (!(together.includes(name) ? isAnyChanged : isChanged(name))) delete changes[name]
  }
  return changes
}
