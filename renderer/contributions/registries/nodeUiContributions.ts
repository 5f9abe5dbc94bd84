import type { ReactNode } from 'react'
import type { NodeUiContext } from '../nodeUi'
import { tellPluginFault } from '../pluginFaults'
import { createChanges } from './createChanges'

/** A control that edits one key of a node's data, or of a plugin's settings. */
export interface ControlSpec {
	type: string
	key: string
	defaultValue?: unknown
	/** Returns what is wrong with a value. Anything but a non-empty string means that the value is valid. */
	validate?(value: unknown): unknown
	disabled?: boolean | (() => boolean)
	placeholder?: string
	rows?: number
	min?: number
	max?: number
	step?: number
	/** Labels by value. */
	options?: Record<string, string>
	/** For a `node` control in the settings: the types of nodes that it offers. */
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

/** The contributions by node type, the newest last. A plugin has at most one for each type. */
const contributions = new Map<string, Kept[]>()
export const nodeUiChanges = createChanges()

function keepOnly(type: string, isKept: (contribution: Kept) => boolean): void {
	const left = (contributions.get(type) ?? []).filter(isKept)
	if (left.length > 0) contributions.set(type, left)
	else contributions.delete(type)
}

/** Adds controls to the toolbar and the prompt bar of nodes of these types. The returned function removes them. */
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

/** Says whether an item is shown. If its `visible` throws, only this item is hidden. */
function isVisible(item: NodeToolbarItem, context: NodeUiContext, pluginId: string): boolean {
	if (item?.type !== 'button') return true
	try {
		return readOfNode(item.visible ?? true, context)
	} catch (error) {
		tellPluginFault(pluginId, `visible() of the button "${item.id}" threw`, error)
		return false
	}
}

/** The items that plugins add to the toolbar of a node, each with the id of its plugin. */
export const getNodeToolbarItems = (
	type: string,
	context: NodeUiContext,
): { item: NodeToolbarItem; pluginId: string }[] =>
	(contributions.get(type) ?? []).flatMap(({ toolbar = [], pluginId }) =>
		toolbar.filter((item) => isVisible(item, context, pluginId)).map((item) => ({ item, pluginId })),
	)

/** The prompt bar of the newest contribution that has one. */
export function getNodePromptBar(type: string): { spec: NodePromptBarSpec; pluginId: string } | undefined {
	const { promptBar: spec, pluginId = '' } = contributions.get(type)?.findLast(({ promptBar }) => promptBar) ?? {}
	return spec && { spec, pluginId }
}

export const hasNodeUi = (type: string): boolean => contributions.has(type)

export function clearPluginNodeUi(pluginId: string): void {
	for (const type of [...contributions.keys()]) keepOnly(type, (other) => other.pluginId !== pluginId)
	nodeUiChanges.tell()
}
