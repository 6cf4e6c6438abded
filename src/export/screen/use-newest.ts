import { useEffect, useState } from 'react'

/**
 * What `load`, a function kept between drawings, gives for the newest key. Until it has arrived, what was there before
 * stays in place.
 */
export function useNewest<Key, Data>(key: Key, load: (key: Key) => Promise<Data>, none: Data) {
  const [held, setHeld] = useState<{ key?: Key; data: Data; hasFailed: boolean }>({
    data: none,
    hasFailed: false,
  })
  useEffect(() => {
    let isOvertaken = false
    load(key).then(
      (data) => isOvertaken || setHeld({ key, data, hasFailed: false }),
      () => isOvertaken || setHeld({ key, data: none, hasFailed: true }),
    )
    return () => {
      isOvertaken = true
    }
  }, [key, load, none])
  return { ...held, isLoading: held.key !== key }
}
