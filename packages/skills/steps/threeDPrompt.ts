/*
 * Extends a prompt for a 3-D model with comma-separated phrases that keep the result to one clean
 * object. The order is fixed: the trimmed prompt, how the subject is isolated, the topology for
 * the target, a material phrase if the prompt names no material, and the avoid line if wanted.
 * Keywords decide the isolation and the material phrase, options the rest. ctx is handed on
 * unchanged.
 */
import { countKeywordHits, firstKeywordMatch, words } from '../keywords'
import { defineSkill } from '../skill'

const TOPOLOGIES = {
	preview: 'medium-poly preview mesh, readable silhouette at a glance',
	'game-ready': 'game-ready topology, moderate polycount, UV-unwrapped, PBR-ready',
	print: 'watertight manifold mesh, uniform wall thickness, printable without support towers',
}

/** What to add for each kind of subject, so that the 3-D model contains nothing else. */
const SUBJECTS = {
	character: {
		isolation: 'single isolated character, neutral symmetric pose, arms clear of the body',
		keywords: words(
			'character|creature|person|human|hero|villain|robot|mech|monster|animal|cat|dog|bird|dragon|figure|bust',
			'角色|人物|人偶|生物|英雄|机器人|机甲|怪物|动物|猫|狗|鸟(?![笼巢])|(?<!水)龙|半身像',
		),
	},
	vehicle: {
		isolation: 'single isolated vehicle, symmetric body, wheels aligned to the chassis',
		keywords: words(
			'vehicle|car|truck|bike|motorcycle|ship|boat|plane|aircraft|spaceship|tank|train',
			'汽车|跑车|卡车|自行车|摩托车|轮船|帆船|飞机|飞船|坦克|火车',
		),
	},
	architecture: {
		isolation: 'single isolated structure, solid exterior shell, no interior detail',
		keywords: words(
			'building|house|tower|castle|temple|hut|cabin|ruin|bridge|architecture|structure',
			'建筑|房子|房屋|小屋|木屋|灯塔|高塔|塔楼|城堡|寺庙|神庙|遗迹|桥',
		),
	},
	organic: {
		isolation: 'single isolated organic form, smooth continuous surfaces',
		keywords: words(
			'plant|tree|flower|mushroom|fruit|food|cake|bread|leaf|root|corral|coral',
			'植物|树(?!脂)|花朵|鲜花|盆栽|蘑菇|水果|食物|蛋糕|面包|叶子|珊瑚',
		),
	},
}
/**
 * Stands in for a SUBJECTS row when no subject keyword is found, as with "a teapot".
 */
const PROP_ISOLATION = 'single isolated object, centered, sitting on no surface'

/**
 * The list serves only to tell whether a material is named at all. 木, 石 and 纸 need a second
 * character, so 树木, trees, doesn't count as wood.
 */
const MATERIALS = words(
	'ceramic|porcelain|clay|glass|metal|brass|steel|iron|copper|wood|leather|fabric|cloth|stone|marble|concrete|plastic|' +
		'rubber|paper|resin|matte|glossy|polished|rough|brushed|rusted|weathered|painted|varnished',
	'陶瓷|瓷|黏土|粘土|玻璃|金属|钢铁|不锈钢|铸铁|铜|木[头质制雕]|实木|皮革|布料|布艺|石[头质雕]|大理石|混凝土|塑料|橡胶|纸[质板]|树脂|' +
		'哑光|光泽|抛光|粗糙|拉丝|生锈|锈迹|做旧|上漆|烤漆',
)

export const threeDPrompt = defineSkill({
	id: '3d-prompt',
	name: '3D Prompt',
	description: 'Shape a prompt for a mesh generator: isolation, material, topology, avoid line.',
	modality: '3d',
	optionsFields: {
		target: {
			kind: 'enum',
			values: ['preview', 'game-ready', 'print'],
			default: 'preview',
			description: 'What the mesh is for — drives the topology vocabulary.',
		},
		withAvoidLine: {
			kind: 'boolean',
			default: true,
			description: 'Append the “Avoid: …” line naming what a mesh cannot represent.',
		},
	},
	// The defaults repeat those of the option fields, so an option that arrives as undefined gives
	// the same text.
	build:
		({ target = 'preview', withAvoidLine = true }) =>
		({ prompt, ctx }) => {
			const wanted = prompt.trim()
			// Without this exit a blank prompt would become a list of mesh phrases with no
			// subject.
			if (!wanted) return { prompt: wanted, ctx }
			// The first matching row wins, so "a robot in a car" is isolated as a character.
			// Lookarounds keep out lookalikes: 水龙头, a tap, isn't a dragon, and 树脂, resin, isn't a
			// tree.
			const subject = firstKeywordMatch(wanted, SUBJECTS)
			const pieces = [wanted, subject ? SUBJECTS[subject].isolation : PROP_ISOLATION, TOPOLOGIES[target]]
			// "A red car" gets this phrase, while "a glossy red car" doesn't, since a finish
			// counts as a material too.
			if (countKeywordHits(wanted, MATERIALS) === 0) pieces.push('consistent single material')
			if (withAvoidLine) {
				pieces.push(
					'Avoid: background scenery, multiple objects, text or logos, transparency, thin shells, extreme fine detail',
				)
			}
			return { prompt: pieces.join(', '), ctx }
		},
})
