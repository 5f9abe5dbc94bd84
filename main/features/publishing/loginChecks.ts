/*
 * Asks each platform who is signed in, and turns its answer into a `PublishProfile`. A check sends
 * one request through the `PartitionFetch` it is given. `null` means signed out; a rejection means
 * that the platform couldn't be asked, and `verifyPublishLogin` then keeps the account's earlier
 * status.
 */
import { PUBLISH_HOSTS, type PublishProfile } from '#shared'

/** Sends a request with the cookies of the account's browser. */
export type PartitionFetch = (
	url: string,
	init?: { method?: string; headers?: Record<string, string> },
) => Promise<Pick<Response, 'ok' | 'status' | 'json' | 'text'>>

/** Returns the user who is signed in at the platform, or `null`. Throws if the platform can't be asked. */
export type LoginCheck = (fetch: PartitionFetch) => Promise<PublishProfile | null>

const { douyin, bilibili, rednote } = PUBLISH_HOSTS
const ACCEPT = { Accept: 'application/json' }
const JSON_BOTH_WAYS = { ...ACCEPT, 'Content-Type': 'application/json' }

/**
 * An answer outside 200–299 throws instead of returning nothing, so that a broken server isn't
 * taken for a sign-out.
 */
async function readJson(answer: Awaited<ReturnType<PartitionFetch>>) {
	if (!answer.ok) throw new Error(`HTTP错误，状态码: ${answer.status}`)
	// biome-ignore lint/suspicious/noExplicitAny: what lacks what we expect makes the check fail
	return (await answer.json()) as any
}

export const bilibiliLoginCheck: LoginCheck = async (fetch) => {
	const { data } = await readJson(await fetch(`${bilibili.api}/x/web-interface/nav`, { headers: JSON_BOTH_WAYS }))
	// Anything but a literal `true` counts as signed out, also an answer without `data`.
	if (data?.isLogin !== true) return null
	const { mid, uname, face } = data
	return {
		platform: 'bilibili',
		accountId: mid,
		username: uname,
		profileUrl: `${bilibili.space}/${mid}`,
		avatarUrl: face,
	}
}

export const douyinLoginCheck: LoginCheck = async (fetch) => {
	const address = `${douyin.publishing}/web/api/media/user/info/`
	const { user } = await readJson(await fetch(address, { headers: JSON_BOTH_WAYS }))
	if (!user) return null
	return {
		platform: 'douyin',
		accountId: user.sec_uid,
		username: user.nickname,
		profileUrl: `${douyin.web}/user/${user.sec_uid}`,
		avatarUrl: user.avatar_larger.url_list[0],
	}
}

export const rednoteLoginCheck: LoginCheck = async (fetch) => {
	const answer = await fetch(`${rednote.publishing}/api/galaxy/creator/home/personal_info`, { headers: ACCEPT })
	// This must come before `readJson`, which would throw for a 401 as well. The account would
	// then keep its old status, for example `logged_in`, instead of becoming `logged_out`.
	if (answer.status === 401 || answer.status === 403) return null
	const { success, data } = await readJson(answer)
	if (success !== true || typeof data !== 'object' || data === null) return null
	return {
		platform: 'rednote',
		accountId: String(data.red_num ?? ''),
		username: String(data.name ?? ''),
		profileUrl: `${rednote.publishing}/new/home`,
		...(typeof data.avatar === 'string' && { avatarUrl: data.avatar }),
	}
}
