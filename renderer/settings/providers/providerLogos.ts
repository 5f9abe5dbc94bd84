import agnesai from '@lobehub/icons-static-svg/icons/agnesai.svg?url'
import ai302 from '@lobehub/icons-static-svg/icons/ai302-color.svg?url'
import aihubmix from '@lobehub/icons-static-svg/icons/aihubmix-color.svg?url'
import anthropic from '@lobehub/icons-static-svg/icons/anthropic.svg?url'
import azure from '@lobehub/icons-static-svg/icons/azure-color.svg?url'
import baichuan from '@lobehub/icons-static-svg/icons/baichuan-color.svg?url'
import baiducloud from '@lobehub/icons-static-svg/icons/baiducloud-color.svg?url'
import bailian from '@lobehub/icons-static-svg/icons/bailian-color.svg?url'
import bedrock from '@lobehub/icons-static-svg/icons/bedrock-color.svg?url'
import burncloud from '@lobehub/icons-static-svg/icons/burncloud-color.svg?url'
import cerebras from '@lobehub/icons-static-svg/icons/cerebras-color.svg?url'
import deepseek from '@lobehub/icons-static-svg/icons/deepseek-color.svg?url'
import fal from '@lobehub/icons-static-svg/icons/fal-color.svg?url'
import fireworks from '@lobehub/icons-static-svg/icons/fireworks-color.svg?url'
import gemini from '@lobehub/icons-static-svg/icons/gemini-color.svg?url'
import github from '@lobehub/icons-static-svg/icons/github.svg?url'
import githubcopilot from '@lobehub/icons-static-svg/icons/githubcopilot.svg?url'
import grok from '@lobehub/icons-static-svg/icons/grok.svg?url'
import groq from '@lobehub/icons-static-svg/icons/groq.svg?url'
import huggingface from '@lobehub/icons-static-svg/icons/huggingface-color.svg?url'
import hunyuan from '@lobehub/icons-static-svg/icons/hunyuan-color.svg?url'
import hyperbolic from '@lobehub/icons-static-svg/icons/hyperbolic-color.svg?url'
import infinigence from '@lobehub/icons-static-svg/icons/infinigence-color.svg?url'
import jina from '@lobehub/icons-static-svg/icons/jina.svg?url'
import lmstudio from '@lobehub/icons-static-svg/icons/lmstudio.svg?url'
import longcat from '@lobehub/icons-static-svg/icons/longcat-color.svg?url'
import minimax from '@lobehub/icons-static-svg/icons/minimax-color.svg?url'
import mistral from '@lobehub/icons-static-svg/icons/mistral-color.svg?url'
import modelscope from '@lobehub/icons-static-svg/icons/modelscope-color.svg?url'
import moonshot from '@lobehub/icons-static-svg/icons/moonshot.svg?url'
import newapi from '@lobehub/icons-static-svg/icons/newapi-color.svg?url'
import nvidia from '@lobehub/icons-static-svg/icons/nvidia-color.svg?url'
import ollama from '@lobehub/icons-static-svg/icons/ollama.svg?url'
import openai from '@lobehub/icons-static-svg/icons/openai.svg?url'
import openrouter from '@lobehub/icons-static-svg/icons/openrouter-color.svg?url'
import perplexity from '@lobehub/icons-static-svg/icons/perplexity-color.svg?url'
import ppio from '@lobehub/icons-static-svg/icons/ppio-color.svg?url'
import qiniu from '@lobehub/icons-static-svg/icons/qiniu-color.svg?url'
import siliconcloud from '@lobehub/icons-static-svg/icons/siliconcloud-color.svg?url'
import sophnet from '@lobehub/icons-static-svg/icons/sophnet-color.svg?url'
import statecloud from '@lobehub/icons-static-svg/icons/statecloud-color.svg?url'
import stepfun from '@lobehub/icons-static-svg/icons/stepfun-color.svg?url'
import tencentcloud from '@lobehub/icons-static-svg/icons/tencentcloud-color.svg?url'
import vercel from '@lobehub/icons-static-svg/icons/vercel.svg?url'
import vertexai from '@lobehub/icons-static-svg/icons/vertexai-color.svg?url'
import vidu from '@lobehub/icons-static-svg/icons/vidu-color.svg?url'
import volcengine from '@lobehub/icons-static-svg/icons/volcengine-color.svg?url'
import voyage from '@lobehub/icons-static-svg/icons/voyage-color.svg?url'
import xiaomimimo from '@lobehub/icons-static-svg/icons/xiaomimimo.svg?url'
import yi from '@lobehub/icons-static-svg/icons/yi-color.svg?url'
import zai from '@lobehub/icons-static-svg/icons/zai.svg?url'
import zhipu from '@lobehub/icons-static-svg/icons/zhipu-color.svg?url'

/** The logos of the services that have one, by provider id. Some are black, so they need a light background. */
export const PROVIDER_LOGOS: Partial<Record<string, string>> = {
	'302ai': ai302,
	agnes: agnesai,
	aihubmix,
	anthropic,
	'aws-bedrock': bedrock,
	'azure-openai': azure,
	baichuan,
	'baidu-cloud': baiducloud,
	burncloud,
	cerebras,
	copilot: githubcopilot,
	dashscope: bailian,
	deepseek,
	doubao: volcengine,
	fal,
	fireworks,
	gateway: vercel,
	gemini,
	github,
	grok,
	groq,
	huggingface,
	hunyuan,
	hyperbolic,
	infini: infinigence,
	jina,
	lmstudio,
	longcat,
	mimo: xiaomimimo,
	minimax,
	'minimax-global': minimax,
	mistral,
	modelscope,
	moonshot,
	'new-api': newapi,
	nvidia,
	ollama,
	openai,
	openrouter,
	perplexity,
	ppio,
	qiniu,
	silicon: siliconcloud,
	sophnet,
	stepfun,
	'tencent-cloud-ti': tencentcloud,
	vertexai,
	vidu,
	voyageai: voyage,
	xirang: statecloud,
	yi,
	zai,
	zhipu,
}
