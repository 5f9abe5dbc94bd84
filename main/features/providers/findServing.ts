import { type Given, modelTaking, type ProviderContext, VendorRefusal } from '#ai'
import { type AiTask, CAPABILITY_BY_TASK, Failure, isReason, reason, whyOf, withDetail } from '#shared'
import { explainRefusal } from './explainRefusal'
import { findSuccessor } from './findSuccessor'
import { modelNameLookup } from './modelNameLookup'
import { resolveProviderContext } from './providerContext'
import { replaceModel, servingModel } from './replacedModels'
import { findModelFor, type Served } from './routes'
import { nameIfOff, noteRefusal, providerNameOf, providerTypeOf } from './store'

/** The provider and the model that an order asks for. Each may be left open. */
export interface Choice {
	providerId?: string
	modelId?: string
	/** The user has agreed to this provider, for example to its price, so no other one may take its place. */
	isAgreed?: boolean
}

/** A model that the vendor has removed, or that isn't open to this account. */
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
 * Finds the provider and the model for a task; the order's own choice goes first. `refused` is only given for orders
 * that are still to be sent. It lists the models that the vendor has refused for this order, and a successor takes
 * their place. Throws if there is no successor, or if the refused model was chosen: see `isChosen`.
 */
export async function findServing(
	task: AiTask,
	choice: Choice,
	given: Given,
	refused?: readonly RefusedModel[],
): Promise<Serving> {
	// If `refused` is missing, a vendor has already taken the order. Only that provider and model know the task, so they
	// are kept even if the provider was switched off or the model renamed since.
	const server = await (refused ? findChosenModelNow(task, choice, given) : findChosenModel(task, choice))
	const { providerId, isChosen } = server
	const context = await resolveProviderContext(providerId)
	if (!refused?.[0]) return { context, providerId, modelId: await ableModel(server, context.type, given) }
	const wanted = { capability: CAPABILITY_BY_TASK[task], given, refused: refused.map((model) => model.modelId) }
	const successor = await findSuccessor(context, wanted)
	if (isChosen || !successor) throw await refusalOf(refused, providerId, successor)
	return { context, providerId, modelId: successor }
}

/**
 * Like `findServing`, for orders that aren't sent yet. Returns no `context`, because that contains the provider's key,
 * and the system might ask for a password to read it.
 */
export async function findMaker(
	task: AiTask,
	choice: Choice,
	given: Given,
): Promise<{ type: string; providerId: string; modelId: string }> {
	const server = await findChosenModelNow(task, choice, given)
	const { providerId } = server
	const type = await providerTypeOf(providerId)
	return { type, providerId, modelId: await ableModel(server, type, given) }
}

const underWay = new Map<string, Promise<Served>>()

/** Equal questions that are asked together share one answer, because a user may order hundreds of shots at once. */
function findChosenModelNow(task: AiTask, choice: Choice, given: Given): Promise<Served> {
	const question = JSON.stringify([task, choice, given])
	const find = async () =>
		findChosenModel(task, await withoutUsual(task, await withCurrentName(await unlessOff(choice)), given))
	const answer = underWay.get(question) ?? find().finally(() => underWay.delete(question))
	underWay.set(question, answer)
	return answer
}

/**
 * Returns the model, or its stand-in if only that one takes what the order contains. For example, the user may have
 * connected a picture to a node whose last model only takes texts. If the user hasn't chosen the model and it was
 * replaced by a successor, the successor is used.
 */
async function ableModel({ providerId, modelId, isChosen }: Served, type: string, given: Given): Promise<string> {
	const able = modelTaking(type, modelId, given)
	return isChosen ? able : modelTaking(type, await servingModel(providerId, able), given)
}

async function findChosenModel(task: AiTask, { providerId, modelId }: Choice): Promise<Served> {
	// No route is read here if both are given, because the user may delete the route while the job is under way.
	if (providerId && modelId) return { providerId, modelId, isChosen: true }
	const server = await findModelFor(task, providerId)
	return modelId ? { ...server, modelId, isChosen: true } : server
}

/** Drops the choice if its provider is switched off. Throws if the user had agreed to that provider. */
async function unlessOff(choice: Choice): Promise<Choice> {
	const off = choice.providerId && (await nameIfOff(choice.providerId))
	if (!off) return choice
	if (choice.isAgreed) throw new Failure(reason('switchedOff', { provider: off }))
	return {}
}

/**
 * Uses the new name of a model that the vendor has renamed. If the model is gone for good, drops the choice, but keeps
 * a provider that the user has agreed to.
 */
async function withCurrentName({ providerId, modelId, isAgreed }: Choice): Promise<Choice> {
	if (!providerId || !modelId) return { providerId, modelId }
	const name = (await modelNameLookup())({ providerId, modelId })
	if (name) return { providerId, modelId: name }
	return isAgreed ? { providerId } : {}
}

/**
 * The error for refused models. If one of them is only closed to the account, the error tells the user how to open it,
 * or adds the vendor's own message.
 */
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

/**
 * Drops the model from the choice if the provider would use it anyway. Otherwise the model would count as chosen by the
 * user, and no successor could take its place. Pages and nodes also name models that the user hasn't chosen, such as
 * the one that made a node's last result.
 */
async function withoutUsual(task: AiTask, choice: Choice, given: Given): Promise<Choice> {
	const { providerId, modelId } = choice
	if (!providerId || !modelId) return choice
	const usual = await findModelFor(task, providerId).catch(() => undefined)
	const type = await providerTypeOf(providerId)
	// Compares the models that `ableModel` returns, because it may replace either of the two.
	const modelFor = (modelId: string) => ableModel({ providerId, modelId, isChosen: false }, type, given)
	return usual && (await modelFor(usual.modelId)) === (await modelFor(modelId)) ? { providerId } : choice
}

/**
 * Asks a model for a text. If the vendor has removed the model or closed it to the account, asks its successor, unless
 * the user chose the model.
 */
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
