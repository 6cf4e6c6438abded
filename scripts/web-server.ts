import { mkdirSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import type { Server } from 'node:http'
import { connect, type AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { serve, type HttpBindings } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { proxy } from 'hono/proxy'
import { createService, isServicePath, type ServiceOptions } from '../dev-service/service.ts'

export interface WebServerOptions {
  port: number
  /** A folder with the built app, or the port of the bundler that builds it as it changes. */
  pages: { folder: string } | { bundlerPort: number }
  /** Runs before the first page of the workshop is served, under "/workshop". */
  prepareWorkshop?: () => Promise<void>
  service: ServiceOptions
}

/** Stands in for the workshop's pages while they are built, and asks for them again by itself. */
const BUILDING_PAGE = `<!doctype html>
<meta charset="utf-8" /><meta http-equiv="refresh" content="2" /><title>Building …</title>
<p style="font: 16px system-ui; margin: 24px">Building the development pages. This takes about a minute, once.</p>`

/** The app's pages and the stand-in service on one address, as the browser needs them. */
export async function startWebServer(options: WebServerOptions) {
  const { port, pages, prepareWorkshop } = options
  const service = createService(options.service)
  const app = new Hono<{ Bindings: HttpBindings }>()

  app.use(async (c, next) => {
    await next()
    // Without these two the browser keeps back the shared memory that its SQLite runs on.
    c.res.headers.set('Cross-Origin-Opener-Policy', 'same-origin')
    c.res.headers.set('Cross-Origin-Embedder-Policy', 'credentialless')
  })
  app.use((c, next) =>
    isServicePath(c.req.path, c.req.method) ? service.fetch(c.req.raw, c.env) : next(),
  )

  let preparing: Promise<void> | undefined
  app.use('/workshop/*', async (c, next) => {
    preparing ??= prepareWorkshop?.()
    const ready = preparing?.then(() => true) ?? true
    const isReady = await Promise.race([ready, wait(500, false, { ref: false })]).catch((error) => {
      preparing = undefined
      throw error
    })
    return isReady ? next() : c.html(BUILDING_PAGE)
  })
  app.route('/workshop', builtPages('.data/workshop', '/workshop'))
  if ('folder' in pages) {
    app.route('/', builtPages(pages.folder))
  } else {
    app.all('*', (c) => {
      const { pathname, search } = new URL(c.req.url)
      return proxy(`http://127.0.0.1:${pages.bundlerPort}${pathname}${search}`, c.req)
    })
  }

  const server = await new Promise<Server>((resolve, reject) => {
    const starting = serve({ fetch: app.fetch, port, hostname: '127.0.0.1' }, () =>
      resolve(starting as Server),
    )
    starting.on('error', reject)
  })
  if ('bundlerPort' in pages) passSocketsOn(server, pages.bundlerPort)

  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    service,
    async close() {
      server.closeAllConnections()
      await new Promise((resolve) => server.close(resolve))
      service.close()
    },
  }
}

/** What the bundler made, and its one page for every path that is no file. */
function builtPages(folder: string, address = '') {
  // Of a folder that is still to come, the next lines would warn.
  mkdirSync(folder, { recursive: true })
  const app = new Hono<{ Bindings: HttpBindings }>()
  app.use(
    serveStatic({
      root: folder,
      rewriteRequestPath: (path) => path.slice(address.length),
      precompressed: true,
      onFound(file, c) {
        // Its name tells of its content, so the browser needn't ask for it again.
        if (file.includes('/_expo/static/'))
          c.header('Cache-Control', 'max-age=31536000, immutable')
      },
    }),
  )
  app.get('*', async (c) => c.html(await readFile(join(folder, 'index.html'), 'utf8')))
  return app
}

export type WebServer = Awaited<ReturnType<typeof startWebServer>>

/** Live reload speaks to the bundler through a socket on the page's own address. */
function passSocketsOn(server: Server, bundlerPort: number) {
  server.on('upgrade', (request, socket, head) => {
    const bundler = connect(bundlerPort, '127.0.0.1', () => {
      const headers = request.rawHeaders
      const lines = [`${request.method} ${request.url} HTTP/1.1`]
      for (let i = 0; i < headers.length; i += 2) lines.push(`${headers[i]}: ${headers[i + 1]}`)
      bundler.write(`${lines.join('\r\n')}\r\n\r\n`)
      bundler.write(head)
      socket.pipe(bundler).pipe(socket)
    })
    bundler.on('error', () => socket.destroy())
    socket.on('error', () => bundler.destroy())
  })
}
