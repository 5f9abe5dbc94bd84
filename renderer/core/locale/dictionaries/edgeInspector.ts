/**
 * Gives the labels for editing a connection on the canvas: its label, its shape, its animation and
 * its colour. The colour is either the connection's own or the layer's, and
 * `edgeInspector.layerColor.tooltip` describes the way back to the latter.
 */
export const edgeInspector = {
	'edgeInspector.title': ['连线属性', 'Edge Inspector'],
	'edgeInspector.label': ['标签', 'LABEL'],
	'edgeInspector.label.placeholder': ['添加标签（例如：是 / 否）…', 'Add label (e.g. Yes / No)...'],
	'edgeInspector.curved': ['曲线', 'Curved'],
	'edgeInspector.straight': ['直线', 'Straight'],
	'edgeInspector.animated': ['动画', 'Animated'],
	'edgeInspector.color': ['颜色', 'COLOR'],
	'edgeInspector.layerColor': ['使用图层颜色', 'Use Layer Color'],
	'edgeInspector.layerColor.tooltip': ['恢复为图层的颜色', 'Reset edge color to inherit from Layer'],
	'edgeInspector.customColor': ['自定义颜色', 'Custom Color'],
} as const
