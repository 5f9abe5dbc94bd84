import type { Object3D, Vector3 } from 'three'

export interface Vector {
	x: number
	y: number
	z: number
}

/** How a model is placed. `position` is in the model's own units, `rotation` in degrees, and `scale` holds factors. */
export interface ModelTransform {
	position: Vector
	rotation: Vector
	scale: Vector
}

const vector = (value: number): Vector => ({ x: value, y: value, z: value })
export const IDENTITY_TRANSFORM: ModelTransform = { position: vector(0), rotation: vector(0), scale: vector(1) }

export const MIN_SCALE = 0.01
export const MAX_SCALE = 100
const DEGREE = Math.PI / 180

/** The same angle from -180 to just under 180. */
export const wrapDegrees = (degrees: number): number => ((((degrees + 180) % 360) + 360) % 360) - 180 || 0

/** Turns a node's stored value into a valid transform. Missing or wrong parts get their default. */
export function sanitizeModelTransform(value: unknown): ModelTransform {
	const { position, rotation, scale } = Object(value) as Record<string, unknown>
	const clamp = (factor: number) => Math.min(MAX_SCALE, Math.max(MIN_SCALE, factor))
	return {
		position: mapVector(position, 0, (units) => units),
		rotation: mapVector(rotation, 0, wrapDegrees),
		scale: mapVector(scale, 1, clamp),
	}
}

function mapVector(value: unknown, missing: number, change: (component: number) => number): Vector {
	const { x, y, z } = Object(value) as Record<string, unknown>
	const read = (component: unknown) => change(Number.isFinite(component) ? (component as number) : missing)
	return { x: read(x), y: read(y), z: read(z) }
}

export function applyModelTransform(model: Object3D, { position, rotation, scale }: ModelTransform): void {
	model.position.copy(position as Vector3)
	model.rotation.set(rotation.x * DEGREE, rotation.y * DEGREE, rotation.z * DEGREE)
	model.scale.copy(scale as Vector3)
}

export function readModelTransform({ position, rotation, scale }: Object3D): ModelTransform {
	const turned = { x: rotation.x / DEGREE, y: rotation.y / DEGREE, z: rotation.z / DEGREE }
	return sanitizeModelTransform({ position, rotation: turned, scale })
}
