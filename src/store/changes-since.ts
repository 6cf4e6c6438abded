/**
 * What a person has changed since their form was filled. Only that is written: the rest may have changed on another
 * phone meanwhile. Of fields that mean something only together, all are given as soon as one of them has changed.
 */
export function changesSince<Fields extends object>(
  before: Fields,
  now: Fields,
  ...units: readonly (keyof Fields)[][]
): Partial<Fields> {
  const isChanged = (name: keyof Fields) =>
    JSON.stringify(now[name]) !== JSON.stringify(before[name])
  const changes: Partial<Fields> = { ...now }
  for (const name of Object.keys(now) as (keyof Fields)[]) {
    const unit = units.find((names) => names.includes(name)) ?? [name]
    if (!unit.some(isChanged)) delete changes[name]
  }
  return changes
}
