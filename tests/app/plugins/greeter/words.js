/**
 * The words that main.js puts on the page and saves when it unloads.
 */
export const greeting = 'Hello'
