// Sheets without the app around them: what drawing and typing cost by themselves.
import '@/app/theme.css'
import { createApp } from 'vue'
import SheetStand from './SheetStand.vue'

createApp(SheetStand, Object.fromEntries(new URLSearchParams(location.search))).mount('#app')
