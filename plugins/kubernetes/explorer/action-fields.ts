/** What the person fills in for the actions on resources. It stays while they look at one after another. */
import { reactive } from 'vue'

export const actionFields = () =>
  reactive({
    replicas: '1',
    job: '',
    container: '',
    tail: '500',
    timestamps: true,
    previous: false,
    shell: 'sh',
    /** A command and its arguments, as JSON. */
    argv: '["ls", "-la"]',
    localPort: '8080',
    remotePort: '80',
  })
