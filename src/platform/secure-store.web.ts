import type { SecureStore } from '@/platform/secure-store.types'

interface Secret {
  iv: Uint8Array<ArrayBuffer>
  data: ArrayBuffer
}

interface Vault {
  database: IDBDatabase
  key: CryptoKey
}

const sealing = 'AES-GCM'
const memory = new Map<string, string>()
let opening: Promise<Vault | null> | null = null

function settle<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

/** Waits until the browser has really stored what the work asked for. */
function change(database: IDBDatabase, work: (secrets: IDBObjectStore) => void): Promise<void> {
  return new Promise((resolve, reject) => {
    const transaction = database.transaction('secrets', 'readwrite', { durability: 'strict' })
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(transaction.error)
    work(transaction.objectStore('secrets'))
  })
}

async function openVault(): Promise<Vault> {
  const request = indexedDB.open('orivane-secrets', 1)
  request.onupgradeneeded = () => {
    request.result.createObjectStore('keys')
    request.result.createObjectStore('secrets')
  }
  const database = await settle(request)
  database.onclose = () => (opening = null)
  // Made before the transaction, which would end while the browser is at it. Whichever page comes first
  // with its key decides.
  const fresh = await crypto.subtle.generateKey({ name: sealing, length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  const keys = database.transaction('keys', 'readwrite').objectStore('keys')
  const stored = (await settle(keys.get(sealing))) as CryptoKey | undefined
  if (!stored) await settle(keys.add(fresh, sealing))
  return { database, key: stored ?? fresh }
}

/** Null where the browser refuses to store, as some do in private windows: then memory has to do. */
function reachVault(name: string): Promise<Vault | null> {
  if (!/^[\w.-]+$/.test(name)) throw new Error('SECURE_STORE_KEY')
  opening ??= openVault().catch(() => null)
  return opening
}

/** The name is sealed in, so that no secret can be passed off as another. */
const seal = (name: string, iv: Uint8Array<ArrayBuffer>) => ({
  name: sealing,
  iv,
  additionalData: new TextEncoder().encode(name),
})

export const secureStore: SecureStore = {
  async get(name) {
    const vault = await reachVault(name)
    if (!vault) return memory.get(name) ?? null
    const secrets = vault.database.transaction('secrets').objectStore('secrets')
    const secret = (await settle(secrets.get(name))) as Secret | undefined
    if (!secret) return null
    const text = await crypto.subtle.decrypt(seal(name, secret.iv), vault.key, secret.data)
    return new TextDecoder().decode(text)
  },
  async set(name, value) {
    const vault = await reachVault(name)
    if (!vault) return void memory.set(name, value)
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const text = new TextEncoder().encode(value)
    const data = await crypto.subtle.encrypt(seal(name, iv), vault.key, text)
    await change(vault.database, (secrets) => secrets.put({ iv, data } satisfies Secret, name))
  },
  async remove(name) {
    const vault = await reachVault(name)
    if (!vault) return void memory.delete(name)
    await change(vault.database, (secrets) => secrets.delete(name))
  },
}
