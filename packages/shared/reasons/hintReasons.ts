/** For who asked an agent for something on the canvas and got words only. */
export const hintReasons = {
	nothingProposed:
		'Hint: you asked the agent to create canvas content, but this turn it neither called vellora:propose_canvas_ops nor added any nodes to the canvas.',
	perhapsMadeUpReply:
		'The agent\'s last reply started with "{snippet}…" — check whether it is "fabricating" completion (writing scripts / placeholder images does not update the canvas).',
	perhapsMadeUp:
		'The agent may be "fabricating" completion — claimed resource files and generation scripts will not show generated images on the canvas.',
	proposeAgain:
		'If unresolved, retry directly in the panel, or enable "Auto-approve" so additions, connections and generation tasks land automatically.',
} as const
