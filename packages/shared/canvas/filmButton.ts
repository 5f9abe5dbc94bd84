/** What joins the films of a composite, in Chinese and English: recipes for agents name it as people see it. */
export const FILM_BUTTON = ['连成影片', 'Concatenate into Film'] as const
