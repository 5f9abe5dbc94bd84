import type { ReactNode } from 'react'
import type { NodeUiContext } from '../nodeUi'
import { tellPluginFault } from '../pluginFaults'
import { createChanges } from './createChanges'

/** A control that edits one key of a node's data, or of a plugin's settings. */
export interface ControlSpec {
	type: string
	key: string
	defaultValue?: unknown
	/** Answers what is wrong with a value; anything but a text with something in it means that it is fine. */
	validate?(value: unknown): unknown
	disabled?: boolean | (() => boolean)
	placeholder?: string
	rows?: number
	min?: number
	max?: number
	step?: number
	/** Labels by value. */
	options?: Record<string, string>
	/** Of a `node` control in the settings. */
	nodeTypes?: string[]
}

type OfNode<Value> = Value | ((context: NodeUiContext) => Value)

export type NodeToolbarItem =
	| {
			type: 'button'
			id: string
			label?: string
			icon?: ReactNode
			tooltip?: string
			visible?: OfNode<boolean>
			disabled?: OfNode<boolean>
			action(context: NodeUiContext): unknown
	  }
	| { type: 'separator'; id?: string }
	| { type: 'params'; id: string; label(context: NodeUiContext): string; controls: ControlSpec[] }
	| { type: 'custom'; id: string; render(context: NodeUiContext): ReactNode }

export interface PromptBarSubmission {
	prompt: string
	params: Record<string, unknown>
	refs: string[]
	model?: { providerId: string; model: string }
}

export interface NodePromptBarSpec {
	/** `false` hides the prompt. */
	prompt?: false | { placeholder?: string; multiline?: boolean }
	controls?: ControlSpec[]
	modelPicker?: { modality?: string }
	onSubmit(submission: PromptBarSubmission, context: NodeUiContext): unknown
}

export interface NodeUiContribution {
	toolbar?: NodeToolbarItem[]
	promptBar?: NodePromptBarSpec
}

type Kept = NodeUiContribution & { pluginId: string }

/** By type of node, the newest last. A plugin has one for each type. */
const contributions = new Map<string, Kept[]>()
export const nodeUiChanges = createChanges()

function keepOnly(type: string, isKept: (contribution: Kept) => boolean): void {
	const left = (contributions.get(type) ?? []).filter(isKept)
	if (left.length > 0) contributions.set(type, left)
	else contributions.delete(type)
}

/** Adds to the bars of selected nodes of these types. The returned function takes that back. */
export function registerNodeUi(pluginId: string, types: string[], contribution: NodeUiContribution): () => void {
	const kept: Kept = { pluginId, ...contribution }
	for (const type of types) {
		keepOnly(type, (other) => other.pluginId !== pluginId)
		contributions.set(type, [...(contributions.get(type) ?? []), kept])
	}
	nodeUiChanges.tell()
	return () => {
		for (const type of types) keepOnly(type, (other) => other !== kept)
		nodeUiChanges.tell()
	}
}

export const readOfNode = <Value>(given: OfNode<Value>, context: NodeUiContext): Value =>
	typeof given === 'function' ? (given as (context: NodeUiContext) => Value)(context) : given

/** One that fails hides its own button, and nobody else's. */
function isVisible(item: NodeToolbarItem, context: NodeUiContext, pluginId: string): boolean {
	if (item?.type !== 'button') return true
	try {
		return readOfNode(item.visible ?? true, context)
	} catch (error) {
		tellPluginFault(pluginId, `visible() of the button "${item.id}" threw`, error)
		return false
	}
}

/** Each with the plugin that it comes from. */
export const getNodeToolbarItems = (
	type: string,
	context: NodeUiContext,
): { item: NodeToolbarItem; pluginId: string }[] =>
	(contributions.get(type) ?? []).flatMap(({ toolbar = [], pluginId }) =>
		toolbar.filter((item) => isVisible(item, context, pluginId)).map((item) => ({ item, pluginId })),
	)

/** That of the newest contribution which has one. */
export function getNodePromptBar(type: string): { spec: NodePromptBarSpec; pluginId: string } | undefined {
	const { promptBar: spec, pluginId = '' } = contributions.get(type)?.findLast(({ promptBar }) => promptBar) ?? {}
	return spec && { spec, pluginId }
}

export const hasNodeUi = (type: string): boolean => contributions.has(type)

export function clearPluginNodeUi(pluginId: string): void {
	for (const type of [...contributions.keys()]) keepOnly(type, (other) => other.pluginId !== pluginId)
	nodeUiChanges.tell()
}
