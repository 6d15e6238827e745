// The modules whose changes outlive the app: loaded at a start that finds some of them unsent.
import '@/ai/forgetWords'
import '@/documents/useRecord'
import '@/documents/useSteps'
import '@/games/evenings'
import '@/games/playRecord'
import '@/library/readingPlace'
import '@/pages/aichat/useChatRecord'
import '@/pages/flow/flowRecord'
