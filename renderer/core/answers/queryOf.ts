import { pathOf } from '../ipcClient'

interface Procedure<Input extends unknown[], Answer> {
	invoke(...input: Input): Promise<Answer>
}

/** `useQuery` takes no answer that is undefined. */
type Kept<Answer> = Exclude<Answer, undefined> | (undefined extends Answer ? null : never)

/** What a procedure answers, kept under its name and input. */
export const queryOf = <Input extends unknown[], Answer>(procedure: Procedure<Input, Answer>, ...input: Input) => ({
	queryKey: [...pathOf(procedure), ...input],
	queryFn: async () => ((await procedure.invoke(...input)) ?? null) as Kept<Answer>,
})
