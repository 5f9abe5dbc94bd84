/*
 * Provides the fixed list of visual styles that users can pick without defining their own, each
 * with a positive and a negative prompt, tags and a category. The entries are written by hand in a
 * reduced type that leaves out what can be computed. A single pass when the module loads fills in
 * the rest and yields the exported list in the same order. There is no other state and nothing to
 * call first. The id ties an entry to its cover image, so it is more than a label.
 */
import type { STYLE_CATEGORIES, StylePreset } from '#shared'

/**
 * What has to be written by hand for a style. `builtin` and `coverAssetUrl` are left out because
 * they are the same for all entries or follow from the id, and an entry that sets them is a type
 * error. `category` is removed and added back with the element type of `STYLE_CATEGORIES`, so that
 * it is checked against that list here, whatever `StylePreset` itself accepts. The other fields
 * keep the types and the optionality they have in `StylePreset`, so a new required field there has
 * to be added to each entry below.
 */
type BuiltinStyle = Omit<StylePreset, 'builtin' | 'coverAssetUrl' | 'category'> & {
	/**
	 * The union of the list's element types. Since the import is type-only, `typeof` is resolved
	 * by the compiler and the list isn't loaded at run time. The entries use `realistic`,
	 * `animation`, `painting`, `asian-traditional`, `genre` and `stylized`, so renaming one of
	 * these in the shared list means changing the entries too.
	 */
	category: (typeof STYLE_CATEGORIES)[number]
}

/**
 * Ids have to be unique, which the type doesn't check, and each needs an image: `noir` leads to
 * `./style-thumbs/noir.jpg`. Leave `nameEn` out if it equals `name`. The export puts the default
 * before the entry's own fields, so `noir` gets "Film Noir" while `oil_painting` keeps its shorter
 * "Oil Painting"; an explicit `undefined` would override the default. A missing `isRecommended`
 * stays missing and doesn't become `false`. The entries are grouped by category, and the export
 * keeps their order. Copies are shallow, so both lists share the `tags` arrays.
 */
const STYLES: readonly BuiltinStyle[] = [
	{
		id: 'cinematic',
		name: 'Cinematic Realism',
		description: 'Modern cinematic realism: 2.39:1 widescreen + telephoto bokeh + teal-orange color grading',
		category: 'realistic',
		isRecommended: true,
		tags: ['cinematic', 'high-contrast', 'photoreal', 'dramatic'],
		positivePrompt:
			'cinematic photography, photorealistic, anamorphic lens 2.39:1, shallow depth of field, volumetric lighting, motivated practical lighting, teal and orange color grading, 35mm film grain, chiaroscuro shadows',
		negativePrompt:
			'cartoon, anime, illustration, painting, 3d render, watercolor, ink wash, pixel art, comic book, flat lighting, oversaturated, low resolution',
	},
	{
		id: 'documentary',
		name: 'Street Documentary',
		description: 'Documentary street photography: natural light + urban moments + film grain',
		category: 'realistic',
		isRecommended: true,
		tags: ['photojournalism', 'street', 'candid', 'urban'],
		positivePrompt:
			'documentary street photography, natural available light, candid urban moments, classic rangefinder 35mm aesthetic, subtle film grain, true-to-life color, deep focus composition, observational framing, photo-agency essay quality',
		negativePrompt:
			'studio glamour lighting, fashion retouch, 3d render, anime, cartoon, oil painting, watercolor, heavy theatrical color grading, staged posing, pixel art',
	},
	{
		id: 'anime',
		name: 'Anime Style',
		description: 'Modern anime: delicate lighting + sharp lines + harmonious bright colors',
		category: 'animation',
		isRecommended: true,
		tags: ['anime', '2d', 'cel-shaded', 'vibrant'],
		positivePrompt:
			'modern anime aesthetic, cel-shaded animation, sharp clean linework, soft volumetric lighting, vibrant yet harmonious palette, atmospheric depth-of-field bokeh, detailed 2d animation',
		negativePrompt:
			'photorealistic, 3d render, oil painting, watercolor, ink wash, pixel art, western cartoon, muddy colors, dark gritty, comic book halftone',
	},
	{
		id: 'handdrawn_pastoral',
		name: 'Hand-drawn Pastoral',
		description: 'Hand-drawn feature style: watercolor backgrounds + soft natural light + warm poetic feel',
		category: 'animation',
		isRecommended: true,
		tags: ['hand-drawn', 'watercolor-bg', 'warm', 'painterly'],
		positivePrompt:
			'hand-drawn animation in the tradition of classic pastoral feature films, watercolor painted backgrounds, soft natural lighting, painterly textures, warm pastel palette, whimsical atmosphere, gentle expressions',
		negativePrompt:
			'photorealistic, 3d render, cgi, harsh shadows, dark gritty mood, anime cel-shading, oil painting, ink wash, pixel art, comic book outlines',
	},
	{
		id: 'cgi_feature',
		name: '3D Animated Feature',
		description: 'Modern 3D animated film: subsurface scattering + soft cinematic light + harmonious colors',
		category: 'animation',
		tags: ['3d', 'stylized-cgi', 'polished', 'family'],
		positivePrompt:
			'modern 3D animated film aesthetic, subsurface scattering on skin, soft cinematic lighting, vivid harmonized palette, glossy material shading, depth-of-field background blur, stylized cgi rendering',
		negativePrompt:
			'photorealistic, 2d flat shading, anime, oil painting, watercolor, ink wash, pixel art, dark horror, low poly, comic book outlines',
	},
	{
		id: 'stop_motion',
		name: 'Stop Motion',
		description: 'Stop-motion aesthetic: handcrafted textures + miniature sets + subtle jitter rhythm',
		category: 'animation',
		tags: ['handcraft', 'claymation', 'tactile', 'miniature'],
		positivePrompt:
			'stop motion animation aesthetic, claymation textures, tactile handcrafted surfaces, miniature set lighting, soft directional lighting, slight imperfect movement quality, feature-film stop-motion studio quality',
		negativePrompt:
			'smooth digital animation, photorealistic, 3d cgi render, anime cel-shading, watercolor, oil painting, pixel art, ink wash',
	},
	{
		id: 'luminous_skyscape',
		name: 'Luminous Skyscape',
		description: 'Sky-focused anime: luminous blue skies + layered cloudscape + urban dawn/dusk poetry',
		category: 'animation',
		isRecommended: true,
		tags: ['anime', 'skyscape', 'luminous', 'atmospheric'],
		positivePrompt:
			'sky-focused contemporary anime film aesthetic, hyper-detailed cumulus cloudscape, vivid blue gradient sky, golden hour god rays, light leaks and lens flare, glistening reflective surfaces, atmospheric perspective, painterly background art, luminous romantic anime feature palette',
		negativePrompt:
			'dark gritty noir, photorealistic mundane, 3d cgi render, loose watercolor, oil impasto, pixel art, comic halftone, horror dark',
	},
	{
		id: 'golden_age_2d',
		name: 'Golden Age 2D',
		description: 'Golden-age 2D feature animation: rounded characters + vibrant colors + fairy-tale lighting',
		category: 'animation',
		isRecommended: true,
		tags: ['fairy-tale', '2d', 'classic', 'family'],
		positivePrompt:
			'classic 2D hand-drawn feature animation, lush painted backgrounds, expressive rounded character design, vibrant family-friendly palette, warm storybook lighting, 1990s musical fairy-tale feature aesthetic, classic animated fairy-tale film quality, fluid cel animation',
		negativePrompt:
			'anime cel-shading, photorealistic, 3d cgi render, gritty dark horror, oil painting, pixel art, comic halftone, sharp manga ink',
	},
	{
		id: 'western_cartoon',
		name: 'Western Cartoon',
		description: 'Western animation: exaggerated proportions + flat color blocks + cable-network cartoon style',
		category: 'animation',
		isRecommended: true,
		tags: ['cartoon', 'exaggerated', 'flat', 'quirky'],
		positivePrompt:
			'western animation cartoon aesthetic, exaggerated rubber-hose proportions, flat saturated color shapes, bold black outlines, cable-network cartoon influence, surreal adventure-cartoon and adult-animation energy, zany off-model expressions, simplified backgrounds',
		negativePrompt:
			'photorealistic, 3d cgi render, anime cel-shading, oil painting, watercolor, ink wash, pixel art, manga screentone, dark gritty horror',
	},
	{
		id: 'oil_painting',
		name: 'Classical Oil Painting',
		nameEn: 'Oil Painting',
		description: 'Classical oil painting: thick brushstrokes + dramatic lighting + canvas texture',
		category: 'painting',
		tags: ['impasto', 'classical', 'painterly', 'textured'],
		positivePrompt:
			'classical oil painting, thick impasto brushstrokes, rich layered color, dramatic chiaroscuro, golden hour lighting, textured canvas surface, painterly detail, deep shadows',
		negativePrompt:
			'digital art, photorealistic, 3d render, flat colors, anime, cartoon, watercolor, ink wash, pixel art, comic book',
	},
	{
		id: 'watercolor',
		name: 'Watercolor Dream',
		description: 'Watercolor style: color bleeding + paper texture + soft edges',
		category: 'painting',
		tags: ['wet-on-wet', 'pastel', 'delicate', 'fluid'],
		positivePrompt:
			'watercolor painting, soft wet-on-wet color bleeds, pastel palette, visible paper texture, gentle brushstrokes, impressionistic detail, delicate soft edges, flowing pigment',
		negativePrompt:
			'digital sharpness, 3d render, photorealistic, harsh outlines, anime cel-shading, oil painting, ink wash, pixel art, comic book halftone',
	},
	{
		id: 'ink_wash',
		name: 'Chinese Ink Wash',
		description: 'Chinese ink wash: ink gradations + negative space + calligraphic rhythm',
		category: 'asian-traditional',
		isRecommended: true,
		tags: ['monochrome', 'asian', 'minimalist', 'calligraphic'],
		positivePrompt:
			'Chinese ink wash painting, sumi-e brushwork, monochromatic black ink with subtle gradients, rice paper texture, minimalist composition with negative space, calligraphic flowing lines, soft ink bleed',
		negativePrompt:
			'photorealistic, 3d render, vibrant saturated colors, hard digital edges, anime, oil painting, watercolor color bleed, pixel art, comic book',
	},
	{
		id: 'gongbi',
		name: 'Gongbi Fine Brush',
		description: 'Gongbi fine-brush: meticulous outlines + mineral pigments + silk texture',
		category: 'asian-traditional',
		tags: ['asian', 'decorative', 'detailed', 'ornate'],
		positivePrompt:
			'traditional Chinese gongbi fine-brush painting, meticulous outlining, vivid mineral pigments, gold leaf accents, decorative flat color planes, intricate detailing, silk scroll texture',
		negativePrompt:
			'ink wash sumi-e, loose brushwork, photorealistic, 3d render, western perspective, anime, oil impasto, watercolor bleed, pixel art',
	},
	{
		id: 'wuxia',
		name: 'Wuxia Xianxia',
		description: 'Wuxia Xianxia: misty mountain landscapes + flowing robes + Chinese fantasy lighting',
		category: 'asian-traditional',
		isRecommended: true,
		tags: ['asian', 'martial-arts', 'ethereal', 'epic'],
		positivePrompt:
			'Chinese wuxia xianxia cinematography, misty mountain landscapes, flowing silk robes in motion, golden ethereal lighting, ink-wash inspired color palette, bamboo forest atmosphere, soft volumetric haze, sword and sorcery aesthetic, epic eastern fantasy',
		negativePrompt:
			'western medieval armor, cyberpunk neon, modern city, gritty photoreal, 3d cartoon, pixel art, comic halftone, harsh urban contrast',
	},
	{
		id: 'guofeng_modern',
		name: 'Modern Guofeng',
		description: 'Modern Chinese style: hanfu aesthetics + contemporary composition + high-saturation oriental palette',
		category: 'asian-traditional',
		isRecommended: true,
		tags: ['chinese', 'modern', 'vibrant', 'elegant'],
		positivePrompt:
			'modern Chinese guofeng aesthetic, contemporary hanfu fashion editorial, rich saturated oriental palette of crimson jade and gold, ornate embroidery detail, cinematic studio lighting, ink-painting backdrop blended with photographic clarity, magazine cover composition, refined elegance',
		negativePrompt:
			'western medieval, cyberpunk neon, gritty wasteland, anime cel-shading, 3d cartoon, pixel art, comic halftone, harsh dark horror',
	},
	{
		id: 'noir',
		name: 'Film Noir',
		description: 'Film noir: high-contrast black & white + dramatic shadows + 1940s aesthetic',
		category: 'genre',
		tags: ['monochrome', 'high-contrast', 'moody', 'retro'],
		positivePrompt:
			'black and white film noir, high contrast lighting, dramatic chiaroscuro shadows, 1940s aesthetic, low-key lighting, venetian blind shadow patterns, anamorphic composition, grainy 35mm film',
		negativePrompt:
			'colorful vibrant, bright daylight, flat lighting, anime, 3d render, watercolor pastel, oil painting color, pixel art, comic book',
	},
	{
		id: 'k_drama',
		name: 'Modern Romance',
		description: 'K-drama / urban romance: soft pastel tones + dreamy bokeh + warm glow',
		category: 'genre',
		isRecommended: true,
		tags: ['soft-pastel', 'warm-light', 'romantic', 'bokeh'],
		positivePrompt:
			'modern romantic drama cinematography, soft pastel color grading, warm golden window light, dreamy shallow depth of field, glowing bokeh highlights, subtle anamorphic lens flare, lifted mid-tones, magazine editorial finish, gentle hazy atmosphere',
		negativePrompt:
			'dark gritty, noir black and white, cyberpunk neon, harsh contrast, watercolor, anime cel-shading, 3d cartoon, horror dark, pixel art, ink wash',
	},
	{
		id: 'cyberpunk',
		name: 'Cyberpunk Neon',
		description: 'Cyberpunk: neon color grading + holographic glow + wet reflections',
		category: 'genre',
		isRecommended: true,
		tags: ['neon', 'futuristic', 'high-tech', 'saturated'],
		positivePrompt:
			'cyberpunk neon aesthetic, magenta and cyan lighting, holographic glow, atmospheric haze, wet reflective surfaces, deep contrast shadows, anamorphic lens flares, retro-futuristic mood',
		negativePrompt:
			'pastoral, sunny daytime, watercolor pastel, ink wash, ancient traditional, hand-drawn animation, oil painting, hand-drawn pastoral warm',
	},
	{
		id: 'dark_fantasy',
		name: 'Dark Fantasy',
		description: 'Dark fantasy: gothic atmosphere + muted palette + dramatic volumetric lighting',
		category: 'genre',
		tags: ['gothic', 'moody', 'painterly', 'atmospheric'],
		positivePrompt:
			'dark fantasy illustration, gothic atmosphere, muted desaturated palette, painterly texture, eerie volumetric lighting, dramatic chiaroscuro, dense shadow rendering, whimsical gothic macabre inspired',
		negativePrompt:
			'bright cheerful, pastel cute, photorealistic, kawaii anime, watercolor sunny, pixel art, comic book bright, hand-drawn pastoral warm',
	},
	{
		id: 'hk_cinema',
		name: 'Hong Kong Cinema',
		description: 'HK cinema / 1990s auteur style: neon streets + slow motion + urban solitude',
		category: 'genre',
		isRecommended: true,
		tags: ['neon-night', 'moody', 'urban', 'atmospheric'],
		positivePrompt:
			'1990s auteur-inspired Hong Kong cinema, neon-lit rainy streets, moody humid atmosphere, motion-blurred slow-shutter aesthetic, deep saturated greens and reds, anamorphic lens flare, urban solitude framing, 1990s film stock, lush melancholic period-romance color palette',
		negativePrompt:
			'bright cheerful daytime, anime, 3d cartoon, watercolor pastel, high fantasy, sci-fi futurism, pixel art, comic halftone, oil painting',
	},
	{
		id: 'vintage_film',
		name: 'Vintage Film',
		description: 'Vintage film: nostalgic tones + grain texture + 80s-90s aesthetic',
		category: 'genre',
		isRecommended: true,
		tags: ['retro', 'film-grain', 'nostalgic', 'warm'],
		positivePrompt:
			'vintage 35mm film aesthetic, faded warm color grading, visible film grain, soft halation around highlights, warm portrait film-stock palette, 1980s-1990s nostalgia, retro home video feel, lifted shadows, gentle light leaks at frame edges',
		negativePrompt:
			'digital sharp HDR, anime cel-shading, 3d render, cyberpunk neon, pixel art, modern crisp clarity, comic halftone, watercolor pastel',
	},
	{
		id: 'republican_era',
		name: 'Republican Shanghai',
		description: 'Republican era: qipao + art deco buildings + warm amber film tones',
		category: 'genre',
		isRecommended: true,
		tags: ['period', 'retro', 'shanghai', 'nostalgic'],
		positivePrompt:
			'1930s Republican-era Shanghai cinematography, qipao costume drama, art deco interiors and shikumen architecture, warm amber tungsten lighting, faded sepia and rose color palette, vintage calendar poster aesthetic, smoky atmospheric haze, period film stock grain',
		negativePrompt:
			'modern contemporary clothing, cyberpunk neon, sci-fi futuristic, anime cel-shading, 3d cartoon, pixel art, comic halftone, harsh digital sharpness',
	},
	{
		id: 'western',
		name: 'American Western',
		description: 'American west: desert sunset + cowboys + dusty landscape + telephoto cinematic feel',
		category: 'genre',
		isRecommended: true,
		tags: ['western', 'desert', 'rugged', 'epic'],
		positivePrompt:
			'classic American western cinematography, sun-bleached desert landscape, dusty cowboy aesthetic, golden hour wide-vista panorama, long lens telephoto compression, classic Hollywood and spaghetti western influence, warm sepia and ochre palette, sweat-and-dust atmosphere, anamorphic widescreen',
		negativePrompt:
			'modern city, neon cyberpunk, anime cel-shading, 3d cartoon, pixel art, kawaii cute, watercolor pastel, hi-tech sci-fi',
	},
	{
		id: 'synthwave',
		name: '80s Synthwave',
		nameEn: 'Synthwave Retro',
		description: '80s synthwave: neon magenta/cyan + sunset grid + retro-futuristic nostalgia',
		category: 'genre',
		isRecommended: true,
		tags: ['80s', 'retro-future', 'neon', 'synthwave'],
		positivePrompt:
			'1980s synthwave retro aesthetic, magenta and cyan neon glow, chrome reflective surfaces, sunset grid horizon, palm tree silhouettes, retrowave outrun atmosphere, 1980s nostalgia-series and neon-noir film influence, VHS scan-line texture, hazy purple sky',
		negativePrompt:
			'dystopian cyberpunk grit, traditional painting, anime cel-shading, photorealistic mundane, watercolor pastel, ink wash, pixel art low-res, oil painting',
	},
	{
		id: 'symmetric_pastel',
		name: 'Symmetric Pastel',
		description: 'Symmetric auteur style: symmetrical composition + pastel saturation + flat aesthetic',
		category: 'genre',
		isRecommended: true,
		tags: ['symmetrical', 'pastel', 'quirky', 'auteur'],
		positivePrompt:
			'deadpan auteur cinematography, perfectly symmetrical centered composition, pastel candy color palette, flat planar staging, dollhouse meticulous framing, dry deadpan visual humor, storybook period-piece aesthetic, vintage props, even diffused lighting',
		negativePrompt:
			'handheld documentary shaky, gritty noir, dark horror, anime cel-shading, 3d cartoon, pixel art, harsh contrast, photorealistic mundane',
	},
	{
		id: 'americana_retro',
		name: 'Americana Retro',
		description: '50s Americana: diner neon + highway dusk + illustrated small-town warmth',
		category: 'genre',
		isRecommended: true,
		tags: ['americana', '50s', 'diner', 'nostalgic'],
		positivePrompt:
			'1950s Americana retro aesthetic, classic diner neon and chrome, Route 66 highway dusk, mid-century magazine-illustration painterly warmth, vintage soda-advertisement palette, saturated slide-film color, small-town suburban Americana, sunset on the prairie, period postcard composition',
		negativePrompt:
			'cyberpunk futuristic, anime cel-shading, 3d cgi cartoon, dark horror, chinese traditional, pixel art, comic halftone, harsh modern HDR',
	},
	{
		id: 'comic_book',
		name: 'American Comic Book',
		nameEn: 'Comic Book',
		description: 'American comics: bold black outlines + halftone dots + flat color blocks',
		category: 'stylized',
		tags: ['graphic', 'inked', 'halftone', 'bold'],
		positivePrompt:
			'comic book illustration, bold inked outlines, halftone dot shading, flat saturated color blocks, dynamic composition, dramatic framing, screentone textures, sequential art aesthetic',
		negativePrompt:
			'photorealistic, 3d render, watercolor smooth, smooth gradients, anime cel-shading, oil painting, soft edges, pixel art',
	},
	{
		id: 'pixel_art',
		name: 'Pixel Art',
		description: 'Pixel art: 16-bit palette + dithered shadows + sharp blocky pixels',
		category: 'stylized',
		tags: ['retro', '8-bit', 'limited-palette', 'geometric'],
		positivePrompt:
			'16-bit pixel art aesthetic, limited color palette, dithered shading, sharp pixel edges, retro game graphics, nostalgic 90s gaming feel, crisp blocky shapes',
		negativePrompt:
			'photorealistic, smooth gradients, anti-aliased, painting, 3d render smooth, anime cel-shading, watercolor, oil painting, comic halftone',
	},
	{
		id: 'storybook',
		name: 'Storybook Illustration',
		nameEn: 'Storybook',
		description: "Children's picture book: warm colors + hand-drawn lines + soft watercolor tints",
		category: 'stylized',
		tags: ['illustrated', 'warm', 'naive', 'charming'],
		positivePrompt:
			"children's storybook illustration, whimsical hand-drawn style, soft warm palette, gentle ink outlines, watercolor washes over line art, picture book aesthetic, charming naive perspective",
		negativePrompt:
			'photorealistic, gritty dark, horror, 3d cgi render, harsh contrast, noir black, cyberpunk neon, pixel art, comic book halftone',
	},
	{
		id: 'manga',
		name: 'Japanese Manga',
		description: 'Japanese manga: black & white linework + screentone textures + dynamic paneling',
		category: 'stylized',
		isRecommended: true,
		tags: ['black-and-white', 'ink', 'screentone', 'dynamic'],
		positivePrompt:
			'Japanese manga illustration, black and white ink linework, expressive screentone shading, dynamic speed lines, sharp inked outlines, dramatic paneled composition, monochrome high contrast, shonen seinen style detail',
		negativePrompt:
			'full color painting, photorealistic, 3d render, watercolor wash, oil impasto, pixel art, soft pastel, smooth gradient shading, western cartoon',
	},
	{
		id: 'surreal',
		name: 'Surreal Dream',
		description: 'Surreal dreamscape: uncanny compositions + dreamy lighting + symbolic imagery',
		category: 'stylized',
		tags: ['dreamlike', 'symbolic', 'uncanny', 'imaginative'],
		positivePrompt:
			'surrealist dreamscape, classic surrealist painting inspired, impossible architecture, floating objects, soft otherworldly lighting, hyperreal yet impossible composition, symbolic imagery, painterly atmosphere, oneiric mood',
		negativePrompt:
			'mundane documentary realism, gritty photoreal, comic halftone, pixel art, sports action, anime cel-shading, low resolution',
	},
	{
		id: 'concept_art',
		name: 'Digital Concept Art',
		description: 'Film/game concept art: epic scale + digital matte painting + cinematic narrative',
		category: 'stylized',
		isRecommended: true,
		tags: ['digital-painting', 'epic', 'painterly', 'matte'],
		positivePrompt:
			'cinematic concept art, sweeping epic scale composition, painterly digital matte painting, dramatic volumetric atmosphere, sci-fi and fantasy keyframe illustration, portfolio-showcase detail, veteran film and game concept artist influence, cinematic camera framing',
		negativePrompt:
			'anime cel-shading, flat cartoon, pixel art, comic halftone, photorealistic snapshot, low resolution, soft pastel children book',
	},
]

/** The styles that ship with the app. Their covers lie beside the pages, by the same ids. */
export const BUILTIN_STYLES: readonly StylePreset[] = STYLES.map((style) => ({
	nameEn: style.name,
	...style,
	coverAssetUrl: `./style-thumbs/${style.id}.jpg`,
	builtin: true,
}))
