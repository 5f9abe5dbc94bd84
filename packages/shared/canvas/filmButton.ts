/** The label of the button that joins films, in Chinese and English. The instructions for agents name it too. */
export const FILM_BUTTON = ['连成影片', 'Concatenate into Film'] as const
