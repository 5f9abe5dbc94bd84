import { useView } from '../../store'
import { viewCentre } from './place'

/** Lets the person choose what to add: no kind of node is the obvious one. */
export const openQuickAddAtCentre = (): void =>
	useView.setState({
		quickAdd: { screen: { x: innerWidth / 2, y: innerHeight / 2 }, canvas: viewCentre(), isAnywhere: true },
	})
