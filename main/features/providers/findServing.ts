import { type Given, modelTaking, type ProviderContext, VendorRefusal } from '#ai'
import { type AiTask, CAPABILITY_BY_TASK, Failure, isReason, reason, whyOf, withDetail } from '#shared'
import { currentNames } from './currentNames'
import { explainRefusal } from './explainRefusal'
import { findSuccessor } from './findSuccessor'
import { resolveProviderContext } from './providerContext'
import { replaceModel, servingModel } from './replacedModels'
import { findServer, type Served } from './routes'
import { nameIfOff, noteRefusal, providerNameOf, providerTypeOf } from './store'

/** What an order says of who is to do it. */
export interface Choice {
	providerId?: string
	modelId?: string
	/** The user has agreed to this provider, such as by its price, so no other one may take its place. */
	isAgreed?: boolean
}

/** A model that the vendor has no more, or not for this account. */
export interface RefusedModel {
	modelId: string
	refusal: VendorRefusal
}

export interface Serving {
	context: ProviderContext
	providerId: string
	modelId: string
}

export const isWithoutModel = (error: unknown): error is VendorRefusal =>
	error instanceof VendorRefusal && (error.kind === 'gone' || error.kind === 'closed')

/**
 * Who does a task: the order's own choice goes first. For an order that is to go out `refused` has the models that its vendor
 * has refused so far: then it is another one, unless people had chosen the model. They hear what takes its place.
 */
export async function findServing(
	task: AiTask,
	choice: Choice,
	given: Given,
	refused?: readonly RefusedModel[],
): Promise<Serving> {
	// A task that is under way is known to the model that has taken it, whatever that is called by now.
	const server = await (refused ? findServerNow(task, choice, given) : findServerFor(task, choice))
	const { providerId, isChosen } = server
	const context = await resolveProviderContext(providerId)
	if (!refused?.[0]) return { context, providerId, modelId: await ableModel(server, context.type, given) }
	const wanted = { capability: CAPABILITY_BY_TASK[task], given, refused: refused.map((model) => model.modelId) }
	const successor = await findSuccessor(context, wanted)
	if (isChosen || !successor) throw await refusalOf(refused, providerId, successor)
	return { context, providerId, modelId: successor }
}

/** The same before anything goes out. No secret is read for that: the system might ask for a password. */
export async function findMaker(
	task: AiTask,
	choice: Choice,
	given: Given,
): Promise<{ type: string; providerId: string; modelId: string }> {
	const server = await findServerNow(task, choice, given)
	const { providerId } = server
	const type = await providerTypeOf(providerId)
	return { type, providerId, modelId: await ableModel(server, type, given) }
}

const underWay = new Map<string, Promise<Served>>()

/** Equal questions that are asked at the same time share one answer, because a user may order hundreds of shots at once. */
function findServerNow(task: AiTask, choice: Choice, given: Given): Promise<Served> {
	const question = JSON.stringify([task, choice, given])
	const find = async () =>
		findServerFor(task, await withoutUsual(task, await withCurrentName(await unlessOff(choice)), given))
	const answer = underWay.get(question) ?? find().finally(() => underWay.delete(question))
	underWay.set(question, answer)
	return answer
}

/** A node keeps the model of its last run, also when it has got pictures since. */
async function ableModel({ providerId, modelId, isChosen }: Served, type: string, given: Given): Promise<string> {
	const able = modelTaking(type, modelId, given)
	return isChosen ? able : modelTaking(type, await servingModel(providerId, able), given)
}

async function findServerFor(task: AiTask, { providerId, modelId }: Choice): Promise<Served> {
	// With both known no route is asked for: it may be gone while the job is made.
	if (providerId && modelId) return { providerId, modelId, isChosen: true }
	const server = await findServer(task, providerId)
	return modelId ? { ...server, modelId, isChosen: true } : server
}

/** Nobody's choice where the provider is switched off. */
async function unlessOff(choice: Choice): Promise<Choice> {
	const off = choice.providerId && (await nameIfOff(choice.providerId))
	if (!off) return choice
	if (choice.isAgreed) throw new Failure(reason('switchedOff', { provider: off }))
	return {}
}

/** Nobody's choice where the model is gone for good. */
async function withCurrentName({ providerId, modelId, isAgreed }: Choice): Promise<Choice> {
	if (!providerId || !modelId) return { providerId, modelId }
	const name = (await currentNames())({ providerId, modelId })
	if (name) return { providerId, modelId: name }
	return isAgreed ? { providerId } : {}
}

/** A model that is closed to the account can be opened: some adapters know how, else the vendor says it. */
async function refusalOf(refused: readonly RefusedModel[], providerId: string, successor?: string): Promise<Error> {
	const closed = refused.find(({ refusal }) => refusal.kind === 'closed')
	const provider = await providerNameOf(providerId)
	if (closed) {
		if (isReason(closed.refusal, 'openInConsole')) return closed.refusal
		const why = withDetail(reason('modelClosed', { provider, model: closed.modelId }), whyOf(closed.refusal))
		return new Failure(why, { cause: closed.refusal })
	}
	const gone = { provider, model: refused[0]!.modelId }
	return new Failure(successor ? reason('modelGone', { ...gone, successor }) : reason('modelGoneForGood', gone))
}

/** Pages name who serves by itself, and nodes who made their last results: neither is anybody's choice of a model. */
async function withoutUsual(task: AiTask, choice: Choice, given: Given): Promise<Choice> {
	const { providerId, modelId } = choice
	if (!providerId || !modelId) return choice
	const usual = await findServer(task, providerId).catch(() => undefined)
	const type = await providerTypeOf(providerId)
	// Vendors may have a model for words and another one for pictures, so both are compared for what is given.
	const modelFor = (modelId: string) => ableModel({ providerId, modelId, isChosen: false }, type, given)
	return usual && (await modelFor(usual.modelId)) === (await modelFor(modelId)) ? { providerId } : choice
}

/** Has a text written, by another model where nobody had chosen the one that is gone. */
export async function askForText<Result>(choice: Choice, ask: (serving: Serving) => Promise<Result>): Promise<Result> {
	const refused: RefusedModel[] = []
	for (;;) {
		const serving = await findServing('text', choice, 'words', refused)
		try {
			const result = await ask(serving)
			const { providerId, modelId: successor } = serving
			void noteRefusal(providerId, undefined)
			if (refused[0]) await replaceModel({ providerId, model: refused[0].modelId, successor })
			return result
		} catch (error) {
			if (!isWithoutModel(error)) {
				const why = await explainRefusal(error, serving.providerId)
				throw why ? new Failure(why, { cause: error }) : error
			}
			refused.push({ modelId: serving.modelId, refusal: error })
		}
	}
}
