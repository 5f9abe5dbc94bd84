import type { ComponentType } from 'react'
import { type BuiltinType, type CanvasNode, isBuiltinType, type NodeData, type Point } from '#shared'
import type { NodeTypeDef } from '../../contributions/nodeTypeDef'
import type { NodeBarsProps, NodeBodyProps, NodeOverlayProps, NodeUi } from '../../contributions/nodeUi'
import type { WiredBoard } from '../store'
import { BUILTIN_NODE_TYPES, FALLBACK_NODE_TYPE } from './builtinNodeTypes'

export type MediaKind = 'image' | 'video' | 'audio' | 'text'

const BUILTIN_MEDIA_KINDS = new Map<string, MediaKind>([
	['image', 'image'],
	['video', 'video'],
	['audio', 'audio'],
	['prompt', 'text'],
	['note', 'text'],
])

interface BuiltinUi {
	Body: ComponentType<NodeBodyProps> | undefined
	/** What floats by a selected node and keeps its place by itself. */
	Bars: ComponentType<NodeBarsProps> | undefined
	/** Nothing is in it yet: whoever goes to it wants to write its prompt. */
	isBlank(node: CanvasNode): boolean
}

/** How nodes are drawn that have nothing of the app's own: by what their types' definitions say. */
interface DefinedUi {
	/** For types that name a kind of body. */
	GenericBody: ComponentType<NodeBodyProps>
	/** For types that name what they take and give. */
	PortBody: ComponentType<NodeBodyProps>
	Bars: ComponentType<NodeBarsProps>
	/** What plugins add to the toolbar of a node. */
	AddedTools: ComponentType<NodeBarsProps>
}

const definitions = new Map(BUILTIN_NODE_TYPES.map((def) => [def.type, def]))
const bodies = new Map<string, ComponentType<NodeBodyProps>>()
const overlays = new Map<string, ComponentType<NodeOverlayProps>>()
const builtinUis = new Map<string, BuiltinUi>()
let definedUi: DefinedUi | undefined

const listeners = new Set<() => void>()
let revision = 0
const changed = () => {
	revision++
	for (const listener of listeners) listener()
}

/** Plugins register types after a board is drawn: views read this with `useSyncExternalStore` to draw them anew. */
export const nodeRegistryChanges = {
	subscribe(listener: () => void): () => void {
		listeners.add(listener)
		return () => listeners.delete(listener)
	},
	revision: () => revision,
}

/** Replaces an earlier definition of the type, built-in ones included. */
export function registerNodeDef(def: NodeTypeDef): void {
	definitions.set(def.type, def)
	changed()
}

/** For a type of the app's own: what runs it is at home beside its body. */
export function registerNodeRuntime(type: BuiltinType, runtime: NodeTypeDef['runtime']): void {
	definitions.get(type)!.runtime = runtime
	changed()
}

export function registerNodeBody(type: string, component: ComponentType<NodeBodyProps>): void {
	bodies.set(type, component)
	changed()
}

/** Holds for the type, and for those of plugins that are drawn as it, unless they have a body or an overlay of their own. */
export function registerBuiltinUi(type: BuiltinType, ui: BuiltinUi): void {
	builtinUis.set(type, ui)
	changed()
}

export function registerDefinedUi(ui: DefinedUi): void {
	definedUi = ui
	changed()
}

/** A node with what people have written for it and not sent yet: that lies beside the board. */
export let asWritten = (node: CanvasNode): CanvasNode => node
export const registerDrafts = (withDraft: typeof asWritten): void => {
	asWritten = withDraft
}

/** Prompts mention pictures by numbers, which count what is wired into their node. */
interface MentionKeeper {
	/** Called before copies are added to the board, with their ids by those of the originals. */
	beforeCopies(copyIds: ReadonlyMap<string, string>): void
	/** The nodes of a piece that is cut out of a board, with prompts that count what is wired there. */
	inPiece(piece: WiredBoard, whole: WiredBoard): CanvasNode[]
}
export let mentionKeeper: MentionKeeper = { beforeCopies() {}, inPiece: ({ nodes }) => nodes }
export const registerMentionKeeper = (registered: MentionKeeper): void => {
	mentionKeeper = registered
}

/** What a copy of a node keeps of its runs. Nodes of types that register nothing keep nothing. */
const runsForCopies = new Map<string, (data: NodeData) => NodeData>()
export const registerRunsForCopies = (type: BuiltinType, runsForCopy: (data: NodeData) => NodeData): void =>
	void runsForCopies.set(type, runsForCopy)
export const runsForCopy = ({ type, data = {} }: CanvasNode): NodeData => runsForCopies.get(type)?.(data) ?? {}

/** An overlay is drawn anew with every frame in which the view or the node moves. */
export function registerNodeOverlay(type: string, component: ComponentType<NodeOverlayProps>): void {
	overlays.set(type, component)
	changed()
}

export const getNodeDef = (type: string): NodeTypeDef | undefined => definitions.get(type)
export const listNodeDefs = (): NodeTypeDef[] => [...definitions.values()]
export const getNodeUi = (type: string): NodeUi | undefined => getNodeDef(type)?.ui
export const getNodeBody = (type: string): ComponentType<NodeBodyProps> | undefined => bodies.get(type)
export const getNodeOverlay = (type: string): ComponentType<NodeOverlayProps> | undefined => overlays.get(type)

/** Which media body and toolbar a type gets. */
export function mediaKindOfType(type: string): MediaKind | undefined {
	const builtin = BUILTIN_MEDIA_KINDS.get(type)
	if (builtin) return builtin
	const drawnAs = getNodeUi(type)?.body?.type
	return drawnAs === 'image' || drawnAs === 'video' || drawnAs === 'audio' ? drawnAs : undefined
}

function definedBodyOf(type: string): ComponentType<NodeBodyProps> | undefined {
	const { ui, inputs = [], outputs = [] } = getNodeDef(type) ?? {}
	if (ui?.body) return definedUi?.GenericBody
	return inputs.length + outputs.length > 0 ? definedUi?.PortBody : undefined
}

export function getBuiltinUi(type: string): BuiltinUi | undefined {
	const mediaKind = mediaKindOfType(type)
	const own = builtinUis.get(type) ?? (mediaKind && builtinUis.get(mediaKind))
	const Body = mediaKind ? undefined : definedBodyOf(type)
	return Body ? { Body, Bars: definedUi?.Bars, isBlank: () => false } : own
}

/** What floats by nodes that have no bars of the app's own; nothing for types that nobody has defined. */
export const getDefinedBars = (type: string): ComponentType<NodeBarsProps> | undefined =>
	getNodeUi(type) || (getNodeDef(type) && !isBuiltinType(type)) ? definedUi?.Bars : undefined

export const getDefinedUi = (): DefinedUi | undefined => definedUi

/** Of the app's own kinds are its types, and those of plugins that are drawn as pictures, films or sounds. */
export const isOfOwnKind = (type: string): boolean => isBuiltinType(type) || mediaKindOfType(type) !== undefined

/** The nodes of a plugin's type show their results themselves, unless they are of one of the app's own kinds. */
export const showsOwnResults = (type: string): boolean =>
	!isOfOwnKind(type) && Boolean(getNodeBody(type) ?? getNodeUi(type)?.body)

export interface RegistryUiMode {
	mode: string
	config: NodeUi
	toolbar: 'custom' | 'default'
	body: 'custom' | 'default'
	promptBar: 'custom' | 'default'
}

export function registryUiMode(type: string): RegistryUiMode | undefined {
	const ui = getNodeUi(type)
	if (!ui) return undefined
	const drawnBy = (part?: { component?: unknown }) => (part?.component ? 'custom' : 'default')
	return {
		mode: ui.mode ?? 'default',
		config: ui,
		toolbar: drawnBy(ui.toolbar),
		body: drawnBy(ui.body),
		promptBar: drawnBy(ui.promptBar),
	}
}

/** What new nodes of a type take up. Definitions of plugins may lack it. */
export const usualSizeOf = (type: string): { width: number; height: number } => ({
	...FALLBACK_NODE_TYPE.size,
	...getNodeDef(type)?.size,
})

/** A new node on no layer yet: the caller gives it one and normalises its data. */
export function createNode(type: string, id: string, at: Point): CanvasNode {
	// Definitions of plugins may lack what no node can do without.
	const { label, description, color, icon, defaultData } = { ...FALLBACK_NODE_TYPE, ...getNodeDef(type) }
	return {
		id,
		type,
		label,
		description,
		x: at.x,
		y: at.y,
		...usualSizeOf(type),
		layerId: '',
		color,
		icon,
		data: structuredClone(defaultData ?? {}),
	}
}
