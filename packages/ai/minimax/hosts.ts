import type { ProviderContext } from '../contract'
import { versionedBase } from '../http'
import { recordOf } from '../vendors'

/** With the version at its end, as most calls want it. */
export const minimaxBase = ({ baseURL }: ProviderContext): string => versionedBase(baseURL || recordOf('minimax').host!)

/** Some calls have a version of their own. */
export const minimaxHost = (context: ProviderContext): string => minimaxBase(context).replace(/\/v\d+$/, '')
