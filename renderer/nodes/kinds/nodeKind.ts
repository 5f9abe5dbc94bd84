import type { ComponentType } from 'react'
import type { AiTask, BuiltinType, CanvasNode, JobType, ModelCapability, NodeData } from '#shared'
import type { OutputPresets } from '#vendors'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import type { ipcClient } from '../../core/ipcClient'
import type { TextKey } from '../../core/locale'
import type { Loading } from '../assets/nodeUploads'
import type { Refusal } from '../generation/Refusal'
import type { GenerationResult } from '../generation/results'
import type { WiredNodes } from '../references/upstreamAssets'

export type NodeKindId = 'text' | 'image' | 'video' | 'audio' | 'music' | 'model3d' | 'flow' | 'library' | 'composer'

interface QuickPrompt {
	label: TextKey
	prompt: TextKey
	/** The prompt if the node already has a text. */
	rework: TextKey
}

/** What nodes of one kind show, take and make. */
export interface NodeKind {
	id: NodeKindId
	/** Plugin types that are drawn as pictures, films or sounds have the same kind as the built-in types for these. */
	types: readonly BuiltinType[]
	/** A node of these types makes pictures if its icon, label or data say so. */
	canLookLikeImage: boolean
	/** What its nodes show; without one, their label and description. */
	Body: ComponentType<NodeBodyProps> | undefined
	/** The toolbar of a selected node. Kinds without a toolbar have no prompt bar either. */
	Tools: ComponentType<{ node: CanvasNode }> | undefined
	/** What the user can choose about the output in the prompt bar, or a note about it. */
	Choices: ComponentType<ChoicesProps> | undefined

	/** What a model must be able to make to serve this kind. */
	capability: ModelCapability
	modelPlaceholder: TextKey
	/** Which skills refine its prompts. */
	skillModality: 'image' | 'video' | 'audio' | 'music' | '3d' | 'text' | undefined
	promptPlaceholder: TextKey | ((node: CanvasNode) => TextKey)
	/** Prompts that are sent with one click. */
	quickPrompts: readonly QuickPrompt[]
	/** The settings for pictures and films that a node stores, such as the aspect ratio. */
	presets: readonly (keyof OutputPresets)[]
	/** Nodes take on the aspect ratio of a file that arrives in them. */
	isShapedByRatio: boolean
	/** The size that a node gets when its toolbar opens, unless the user has resized it. */
	size: { width: number; height: number } | undefined

	/** The files that users can upload into a node. */
	files: NodeFiles | undefined
	/** What happens when the user sends a prompt to a node. */
	makes: Generation | Answer | undefined
}

export interface ChoicesProps {
	node: CanvasNode
	/** What sending the prompt now would order. */
	order: PromptOrder
	/** Puts the focus back into the prompt. */
	onDone(): void
}

export interface NodeFiles {
	/** The `accept` list of a file input, such as ".pdf,image/*". */
	accept: string
	/** Reads or stores the file. The returned function gets the node as it is by then, and returns what changes in it. */
	load(file: File, loading: Loading): Promise<(node: CanvasNode) => Partial<CanvasNode>>
}

/** How a job for a node is ordered, and how its results come into the node. */
export interface Generation {
	jobType: JobType
	/**
	 * Describes the job that would be ordered. Called with every change of the prompt, so it sends nothing and never
	 * throws. Without `prompt`, the prompt that the node stores is used.
	 */
	order(node: CanvasNode, board: WiredNodes, prompt?: string): PromptOrder
	/** Why the order can't be sent now. */
	refusal(node: CanvasNode, board: WiredNodes): Refusal | undefined | Promise<Refusal | undefined>
	/** The changes that put the results into the node's data. */
	place(data: NodeData, result: GenerationResult): NodeData
	/** New results take the place of those that the node had. */
	replacesResults: boolean
	/** If set, the results also go into a new node beside this one, with this kind and name. */
	beside: { kind: NodeKindId; name: TextKey } | undefined
	/** The node's description after a prompt was sent. `{query}` is the prompt. */
	description: TextKey
	/** The message if the order can't be sent. `{error}` is the reason. */
	failure: TextKey
}

export type CostRequest = Parameters<typeof ipcClient.jobs.estimateCost.invoke>[0]

export interface PromptOrder {
	/** The settings name a model for each task. That model is asked if none is chosen for the node. */
	task: AiTask
	/** What the price is estimated from. `undefined` if no prices are known. */
	priced: CostRequest | undefined
	/** What is ordered. Its hash shows whether a later order asks for the same. */
	request: object
	/** Sends the order. The new job gets the given id, which the node already stores. */
	submit(jobId: string): Promise<unknown>
}

/** Work that needs no job. The prompt bar waits until it is done. */
export interface Answer {
	/** Returns a text to show beside the prompt, or `undefined` if the canvas shows the result. */
	answer(node: CanvasNode, prompt: string): Promise<string | undefined>
	/** The message if the work fails. `{error}` is the reason. */
	failure: TextKey
}
