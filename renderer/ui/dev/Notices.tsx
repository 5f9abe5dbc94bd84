/*
 * Lays out the kit's messages, progress bars and empty state with fixed sample texts. Nothing here
 * holds state, and the buttons have no handlers.
 */
import { Image, Info, Plus } from 'lucide-react'
import { Alert, AlertDescription, Button, Card, EmptyState, ErrorLine, LazyMarkdown, Progress, ToastCard } from '..'

/**
 * Puts strong text, inline code, a list, a link and a code block into one text. Its lines start at
 * the margin because indentation would count as part of the Markdown.
 */
const note = `Keep the **skyline** of \`Image1\`, and:

- low sun
- glass towers, as on [the board](https://example.com)

\`\`\`js
// The camera turns once in 8 seconds.
const angle = (passed / 8) * 360
\`\`\``

export const Notices = () => (
	<>
		<ToastCard kind="success">Macro template saved!</ToastCard>
		<ErrorLine action={<Button size="sm">Retry</Button>}>The key was refused. Check it and try again.</ErrorLine>
		<ErrorLine boxed>Your billing limit was reached. Add credit in your provider's console.</ErrorLine>
		<Alert icon={<Info />}>
			Your keys stay on this computer
			<AlertDescription>They are kept in the system's keychain.</AlertDescription>
		</Alert>
		<Progress label="Generating video" value={62} />
		<Progress label="Connecting" />
		<LazyMarkdown text={note} />
		<Card>
			<EmptyState
				icon={<Image />}
				title="No pictures yet"
				detail="What you upload or generate is kept here."
				action={
					<Button look="primary">
						<Plus /> Upload
					</Button>
				}
			/>
		</Card>
	</>
)
