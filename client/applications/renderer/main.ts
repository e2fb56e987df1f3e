import { createApp } from 'vue'
import FirstView from './FirstView.vue'

createApp(FirstView).mount('#app')
