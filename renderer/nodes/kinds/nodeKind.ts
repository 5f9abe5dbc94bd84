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
	/** For a text that is there already. */
	rework: TextKey
}

/** All that the canvas asks about a kind of node. Each node is of exactly one kind; what a kind lacks, it says. */
export interface NodeKind {
	id: NodeKindId
	/** Types of plugins that are drawn as one of these share the record. */
	types: readonly BuiltinType[]
	/** A node of these types whose looks say so makes pictures. */
	canLookLikeImage: boolean
	/** What its nodes show; without one, their label and description. */
	Body: ComponentType<NodeBodyProps> | undefined
	/** What can be done with a selected node. Kinds without have no prompt bar either. */
	Tools: ComponentType<{ node: CanvasNode }> | undefined
	/** What the prompt bar lets people choose of the output, or tells them of it. */
	Choices: ComponentType<ChoicesProps> | undefined

	/** The models that can run it. */
	capability: ModelCapability
	modelPlaceholder: TextKey
	/** Which skills refine its prompts. */
	skillModality: 'image' | 'video' | 'audio' | 'music' | '3d' | 'text' | undefined
	promptPlaceholder: TextKey | ((node: CanvasNode) => TextKey)
	/** Prompts that are sent with one click. */
	quickPrompts: readonly QuickPrompt[]
	/** What is stored of the output that people want. */
	presets: readonly (keyof OutputPresets)[]
	/** Its nodes have the shape of what they show, or will show. */
	isShapedByRatio: boolean
	/** What its nodes are given as soon as somebody works on them, unless people chose another one. */
	size: { width: number; height: number } | undefined

	/** What people can put into it. */
	files: NodeFiles | undefined
	/** What a prompt does to it. */
	makes: Generation | Answer | undefined
}

export interface ChoicesProps {
	node: CanvasNode
	/** What sending the prompt now would order. */
	order: Order
	/** The keyboard goes back to the prompt. */
	onDone(): void
}

export interface NodeFiles {
	/** As a file picker takes it: ".pdf,image/*". */
	accept: string
	/** Stores the file. The answer puts it into the node as it is by then. */
	load(file: File, loading: Loading): Promise<(node: CanvasNode) => Partial<CanvasNode>>
}

/** A job whose results come into the node. */
export interface Generation {
	jobType: JobType
	/** Asked with every change of the prompt: it sends nothing and never throws. Without a prompt the node's own counts. */
	order(node: CanvasNode, board: WiredNodes, prompt?: string): Order
	/** Why nothing can be ordered as things are. */
	refusal(node: CanvasNode, board: WiredNodes): Refusal | undefined | Promise<Refusal | undefined>
	/** Where the node keeps results. */
	place(data: NodeData, result: GenerationResult): NodeData
	/** New results take the place of those that the node had. */
	replacesResults: boolean
	/** Results also become a node of that kind and name beside this one. */
	beside: { kind: NodeKindId; name: TextKey } | undefined
	/** Describes a node that works on a `{query}`. */
	description: TextKey
	/** Around the `{error}` that kept it from being sent. */
	failure: TextKey
}

export type CostRequest = Parameters<typeof ipcClient.jobs.estimateCost.invoke>[0]

export interface Order {
	/** Whose route serves it. */
	task: AiTask
	/** What decides its price, where prices are known. */
	priced: CostRequest | undefined
	/** All that decides what is made. */
	request: object
	/** The only way to a job. It gets this id, which the node knows already. */
	submit(jobId: string): Promise<unknown>
}

/** Work that is done while the prompt bar waits. */
export interface Answer {
	/** What belongs beside the prompt; without it the work shows in the node, and the bars go. */
	answer(node: CanvasNode, prompt: string): Promise<string | undefined>
	/** Around the `{error}`. */
	failure: TextKey
}
