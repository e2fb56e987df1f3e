/*
 * Mounts the cluster sidebar component as the content of its page.
 */
import { mountView } from '../shared/mount-view.ts'
import ClusterSidebar from './sidebar/ClusterSidebar.vue'

mountView(ClusterSidebar)
