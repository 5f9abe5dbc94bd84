/** Why something was not even tried. Its message says all there is to do about it. */
export class Refusal extends Error {}
