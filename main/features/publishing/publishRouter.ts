import * as z from 'zod'
import { newUuid, PUBLISH_PLATFORMS } from '#shared'
import { IpcError } from '../../core/errors'
import { invokeProcedure, subscriptionProcedure, validatedProcedure } from '../../ipc/procedures'
import {
	addPublishAccount,
	getPublishAccount,
	readPublishStore,
	removePublishAccount,
	updatePublishAccount,
} from './accounts'
import { MAX_SOURCE_BYTES } from './adapterSource'
import { BUILTIN_PUBLISH_ADAPTERS, listPublishAdapters } from './adapters'
import { publishEvents } from './events'
import { accountNotFound, openPublishLogin, verifyPublishLogin, viewPublishAccounts } from './login'
import { publishRunner, withdrawPost } from './runner'
import { clearTagColor, listPublishTags, setTagColor, setTagDescription, TAG_DESCRIPTION_MAX } from './tags'
import { publishProfile } from './windows'

const text = z.string()
const texts = z.array(text)
const nonEmpty = text.min(1)

const Platform = z.enum(PUBLISH_PLATFORMS)
const Media = z.object({ name: nonEmpty, url: nonEmpty, type: text.optional(), size: z.number().optional() })

/** Other texts are refused, because they could be read as options of the command that starts a browser. */
const webAddress = z.url({ protocol: /^https?$/ })

const Adapters = z.record(
	text,
	z.object({
		platform: nonEmpty,
		kind: z.enum(['video', 'dynamic']),
		homeUrl: webAddress,
		injectUrl: webAddress,
		fnSource: nonEmpty.max(MAX_SOURCE_BYTES),
		loginCheckSource: text.max(131_072).optional(),
		loginCheckUrl: text.optional(),
	}),
)

const postTexts = { title: text, content: text, tags: texts.optional() }

const Request = z.object({
	/** The id that the job will have. A caller may choose it, to know it before anything is posted. */
	jobId: z.uuid().default(newUuid),
	nodeId: text.optional(),
	targets: z.array(z.object({ accountId: nonEmpty, adapterKey: nonEmpty, person: text.optional() })).min(1),
	data: z.discriminatedUnion('kind', [
		z.object({
			kind: z.literal('video'),
			...postTexts,
			video: Media,
			cover: Media.optional(),
			autoCover: z.boolean().optional(),
		}),
		z.object({ kind: z.literal('dynamic'), ...postTexts, images: z.array(Media).default([]) }),
	]),
	adapters: Adapters.optional(),
	postedTo: texts.optional(),
})

/** Throws if the account or its adapter is unknown, or if they belong to different platforms. */
async function checkTarget(
	{ accountId, adapterKey }: z.output<typeof Request>['targets'][number],
	adapters: z.output<typeof Adapters> = {},
): Promise<void> {
	const keys = BUILTIN_PUBLISH_ADAPTERS.map(({ key }) => key)
	const builtin = BUILTIN_PUBLISH_ADAPTERS.find(({ key }) => key === adapterKey)
	const platform = (Object.hasOwn(adapters, adapterKey) ? adapters[adapterKey] : builtin)?.platform
	if (!platform) {
		const message = `unknown publish adapter "${adapterKey}" — available: ${keys.join(', ')}`
		throw new IpcError('VALIDATION_FAILED', message)
	}
	const account = await getPublishAccount(accountId)
	if (!account) throw accountNotFound(accountId)
	if (account.platform !== platform) {
		const message = `adapter ${adapterKey} targets platform ${platform}, account ${accountId} is ${account.platform}`
		throw new IpcError('VALIDATION_FAILED', message)
	}
}

export const publishRouter = {
	adapters: invokeProcedure(listPublishAdapters),
	accounts: {
		list: invokeProcedure(viewPublishAccounts),
		add: validatedProcedure(
			z.object({ platform: Platform, label: nonEmpty, tags: texts.default([]) }),
			({ platform, label, tags }) => addPublishAccount(platform, label, tags),
		),
		update: validatedProcedure(
			z.object({ id: nonEmpty, label: nonEmpty.optional(), tags: texts.optional() }),
			({ id, ...patch }) => updatePublishAccount(id, patch),
		),
		/** Removes the account, and everything that its platform has stored in its browser. */
		remove: validatedProcedure(z.object({ id: nonEmpty }), async ({ id }) => {
			if (!(await removePublishAccount(id))) throw accountNotFound(id)
			await publishProfile(id).clear()
			return { success: true }
		}),
	},
	tags: {
		list: invokeProcedure(async () => listPublishTags(await readPublishStore())),
		set: validatedProcedure(
			z.object({ name: nonEmpty, color: text.regex(/^#[\da-f]{6}$/i, 'expected #rrggbb') }),
			({ name, color }) => setTagColor(name, color),
		),
		setDescription: validatedProcedure(
			z.object({ name: nonEmpty, description: text.max(TAG_DESCRIPTION_MAX) }),
			({ name, description }) => setTagDescription(name, description),
		),
		clear: validatedProcedure(z.object({ name: nonEmpty }), ({ name }) => clearTagColor(name)),
	},
	login: {
		/** Opens a window where the user signs in, and returns at once. */
		open: validatedProcedure(
			z.object({
				platform: Platform,
				label: nonEmpty.optional(),
				tags: texts.optional(),
				accountId: text.optional(),
				adapters: Adapters.optional(),
			}),
			openPublishLogin,
		),
		check: validatedProcedure(z.object({ accountId: nonEmpty }), ({ accountId }) => verifyPublishLogin(accountId)),
	},
	/** Returns after the last account. The job and the events tell about each account before that. */
	run: validatedProcedure(Request, async (request) => {
		for (const target of request.targets) await checkTarget(target, request.adapters)
		return await publishRunner.runPublish(request)
	}),
	/** Used when the film or the pictures of a run have changed. Accounts whose post hasn't begun yet get none. */
	withdraw: validatedProcedure(z.object({ jobId: z.uuid() }), async ({ jobId }) => withdrawPost(jobId)),
	events: subscriptionProcedure(() => publishEvents),
}
