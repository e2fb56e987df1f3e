/*
 * Mounts the cluster explorer component as the content of its page.
 */
import { mountView } from '../shared/mount-view.ts'
import ClusterExplorer from './explorer/ClusterExplorer.vue'

mountView(ClusterExplorer)
