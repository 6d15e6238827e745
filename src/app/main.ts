import { createApp, h } from 'vue'

createApp({ render: () => h('main', 'Moravel') }).mount('#app')
