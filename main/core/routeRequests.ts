import querystring from 'node:querystring'
import { Agent, type buildConnector, Dispatcher, Pool, ProxyAgent, setGlobalDispatcher } from 'undici'
import { Failure, reason, type Why, withDetail } from '#shared'
import { findProxy, proxyRefusal } from './findProxy'

/** Some vendors answer only once the picture is there, and `fetch` gives up after five minutes by itself. */
const LONGEST_WAIT_MS = 30 * 60_000
const PATIENCE = { headersTimeout: LONGEST_WAIT_MS, bodyTimeout: LONGEST_WAIT_MS }

/** Makes `fetch` use the proxy for its address, if there is one. Calls with their own `dispatcher` stay as they are. */
export const routeRequests = (): void => setGlobalDispatcher(new Router())

class Router extends Dispatcher {
	private readonly direct = new Agent()
	private readonly roads = new Map<string, Dispatcher>()

	override dispatch(request: Dispatcher.DispatchOptions, handler: Dispatcher.DispatchHandler): boolean {
		void this.findRoad(String(request.origin)).then((road) => road.dispatch({ ...PATIENCE, ...request }, handler))
		return true
	}

	private async findRoad(origin: string): Promise<Dispatcher> {
		try {
			const proxy = await findProxy(origin)
			if (!proxy) return this.direct
			const road = this.roads.get(proxy.href) ?? roadThrough(proxy)
			this.roads.set(proxy.href, road)
			return road
		} catch (error) {
			// Makes the request fail with this error, as if the connection had failed.
			return new Agent({ connect: (_target, callback) => callback(error as Error, null) })
		}
	}
}

function roadThrough(proxy: URL): Dispatcher {
	const login = [proxy.username, proxy.password].map(querystring.unescape).join(':')
	return new ProxyAgent({
		uri: proxy.href,
		token: proxy.username && `Basic ${Buffer.from(login).toString('base64')}`,
		// Plain HTTP isn't tunnelled, because many proxies allow tunnels for HTTPS only.
		proxyTunnel: false,
		factory: (origin, { connect, ...options }: { connect: buildConnector.connector }) =>
			new Pool(origin, { ...options, connect: namingProxy(connect, proxy.host) }),
	})
}

/** Makes errors name the proxy. Otherwise `fetch` would report its refusal as a request that the app has aborted. */
const namingProxy =
	(connect: buildConnector.connector, proxy: string): buildConnector.connector =>
	(target, callback) =>
		connect(target, (error, socket) => {
			// An order waits if `syscall` says that nothing was sent, because the proxy wasn't reached.
			const { syscall } = (error ?? {}) as NodeJS.ErrnoException
			if (error) callback(Object.assign(new Failure(describeFailure(proxy, error.message)), { syscall }), null)
			else callback(null, socket)
		})

function describeFailure(proxy: string, message: string): Why {
	const status = /^Proxy response \((\d+)\)/.exec(message)?.[1]
	return status ? proxyRefusal(proxy, status) : withDetail(reason('proxyFailed', { proxy }), message)
}
