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
	/** The toolbar and prompt bar of a selected node. They place themselves beside it. */
	Bars: ComponentType<NodeBarsProps> | undefined
	/** Whether the node is still empty. If it is, a click on it puts the focus into its prompt. */
	isBlank(node: CanvasNode): boolean
}

/** Draws nodes from the definitions of their types, where the app has no body or bars for them. */
interface DefinedUi {
	/** For types with a `ui.body` in their definition. */
	GenericBody: ComponentType<NodeBodyProps>
	/** For types with `inputs` or `outputs` in their definition. */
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

/** Views read this with `useSyncExternalStore`, so that they are drawn again when a plugin registers a type. */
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

/**
 * Adds the code that runs a built-in type to its definition. That code lies in `renderer/nodes`, with the type's body.
 */
export function registerNodeRuntime(type: BuiltinType, runtime: NodeTypeDef['runtime']): void {
	definitions.get(type)!.runtime = runtime
	changed()
}

export function registerNodeBody(type: string, component: ComponentType<NodeBodyProps>): void {
	bodies.set(type, component)
	changed()
}

/**
 * Sets how nodes of a built-in type are drawn. Plugins' types that are defined to look like images, videos or audio are
 * drawn like these, unless the plugin has registered a body or an overlay of its own.
 */
export function registerBuiltinUi(type: BuiltinType, ui: BuiltinUi): void {
	builtinUis.set(type, ui)
	changed()
}

export function registerDefinedUi(ui: DefinedUi): void {
	definedUi = ui
	changed()
}

/** The node with the prompt that was written for it but not sent yet. Such drafts are stored outside the board. */
export let withDraft = (node: CanvasNode): CanvasNode => node
export const registerDrafts = (registered: typeof withDraft): void => {
	withDraft = registered
}

/** Keeps mentions in prompts right. A prompt mentions a picture by its number among those wired into the node. */
interface MentionKeeper {
	/** Called before copies are added to the board. `copyIds` leads from the id of each original to that of its copy. */
	beforeCopies(copyIds: ReadonlyMap<string, string>): void
	/**
	 * Returns the nodes of `piece`, a part of the board `whole`. Their prompts are adapted, because the pictures that
	 * they mention may have other numbers there.
	 */
	inPiece(piece: WiredBoard, whole: WiredBoard): CanvasNode[]
}
export let mentionKeeper: MentionKeeper = { beforeCopies() {}, inPiece: ({ nodes }) => nodes }
export const registerMentionKeeper = (registered: MentionKeeper): void => {
	mentionKeeper = registered
}

/**
 * For each node type, the function that returns what a copy keeps of the original's earlier runs, such as which posts
 * were published. Copies of other types keep nothing.
 */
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

/** The toolbar and prompt bar that are drawn from the definition of a plugin's type. `undefined` for other types. */
export const getDefinedBars = (type: string): ComponentType<NodeBarsProps> | undefined =>
	getNodeUi(type) || (getNodeDef(type) && !isBuiltinType(type)) ? definedUi?.Bars : undefined

export const getDefinedUi = (): DefinedUi | undefined => definedUi

/** Whether a type is built-in, or is a plugin's type that is drawn as a picture, film or sound. */
export const isOfOwnKind = (type: string): boolean => isBuiltinType(type) || mediaKindOfType(type) !== undefined

/** Whether a plugin's type shows its results in its own body, and isn't drawn as a picture, film or sound. */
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

/** The size of new nodes of a type. Plugins may define types without a size. */
export const usualSizeOf = (type: string): { width: number; height: number } => ({
	...FALLBACK_NODE_TYPE.size,
	...getNodeDef(type)?.size,
})

/** A new node on no layer yet. The caller gives it one. */
export function createNode(type: string, id: string, at: Point): CanvasNode {
	// The definition of a plugin's type may lack some of these fields.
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
