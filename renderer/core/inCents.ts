/** An amount in dollars as prices are written; small ones keep a third place. */
export const inCents = (usd: number): string => (usd < 0.1 ? usd.toFixed(3).replace(/0$/, '') : usd.toFixed(2))
