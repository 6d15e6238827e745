/**
 * Holds the notice that a demonstration voice has tones for words.
 */
export const demoVoice = '这是演示声音：服务器上没有语音程序，用音调代替了字音。'
