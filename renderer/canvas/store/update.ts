/** A value, or a function that makes it from the one before. */
export type Update<Value> = Value | ((before: Value) => Value)

export const applyUpdate = <Value>(update: Update<Value>, before: Value): Value =>
	typeof update === 'function' ? (update as (before: Value) => Value)(before) : update
