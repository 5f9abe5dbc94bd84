/**
 * The text that main.js returns from the card and shows in the panel.
 */
export const greeting = 'Made in the workshop'
