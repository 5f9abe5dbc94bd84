export interface StartupStep {
	name: string
	/** The next step starts only once this one has settled. */
	waits: boolean
	run(): unknown
	/** What the log says before the error. By default it names the step. */
	failure?: string
}

/** Runs the steps in order. A failing step is logged; the next ones run all the same. */
export async function runSteps(steps: StartupStep[]): Promise<void> {
	for (const step of steps) {
		const done = runStep(step)
		if (step.waits) await done
	}
}

async function runStep({ name, run, failure }: StartupStep): Promise<void> {
	try {
		await run()
	} catch (error) {
		console.error(failure ?? `[vellora] ${name} failed:`, error)
	}
}
