/** Formats an amount in dollars with two decimals. Below 0.1 it has a third one, unless that is 0. */
export const formatDollars = (usd: number): string => (usd < 0.1 ? usd.toFixed(3).replace(/0$/, '') : usd.toFixed(2))

export const formatEstimate = (usd: number): string => `≈ $${formatDollars(usd)}`
