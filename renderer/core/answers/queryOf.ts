import { pathOf } from '../ipcClient'

interface Procedure<Input extends unknown[], Answer> {
	invoke(...input: Input): Promise<Answer>
}

/** The answer with `null` in place of `undefined`, which `useQuery` doesn't accept. */
type Kept<Answer> = Exclude<Answer, undefined> | (undefined extends Answer ? null : never)

/** A cached query for a procedure's answer. Its key is the procedure's path and input. */
export const queryOf = <Input extends unknown[], Answer>(procedure: Procedure<Input, Answer>, ...input: Input) => ({
	queryKey: [...pathOf(procedure), ...input],
	queryFn: async () => ((await procedure.invoke(...input)) ?? null) as Kept<Answer>,
})
