/**
 * The checks that every argument passes before a program starts. Arguments go to the programs one by one
 * and never through a shell; what is checked here is that none of them reads as an option or as more.
 */
import { jsonObject } from '@zarvo/basics/json'
import type { Target } from '../protocol.ts'
import type { Texts } from './texts.ts'

type Label = keyof Texts['labels']

const LONGEST = { text: 256, path: 2048, manifest: 32_768 }
const NAME = /^[a-z\d][\w.-]*$/i
/** Roles of the system have colons: `system:node`. */
const RESOURCE_NAME = /^[a-z\d][\w.:-]*$/i

export type Checks = ReturnType<typeof checksIn>

export function checksIn(texts: Texts) {
  function text(value: unknown, label: Label, longest = LONGEST.text): string {
    const isLine =
      typeof value === 'string' &&
      value.trim() !== '' &&
      value.length <= longest &&
      !/[\0\r\n]/.test(value)
    if (!isLine) throw new Error(texts.enter(texts.labels[label]))
    return value
  }

  function name(value: unknown, label: Label, form = NAME): string {
    const given = text(value, label)
    if (!form.test(given)) throw new Error(texts.invalid(texts.labels[label]))
    return given
  }

  function resource(value: unknown) {
    if (!jsonObject(value)) throw new Error(texts.selectResource)
    return { type: name(value.type, 'type'), name: name(value.name, 'name', RESOURCE_NAME) }
  }

  return {
    texts,
    text,
    name,
    path: (value: unknown, label: Label) => text(value, label, LONGEST.path),

    number(value: unknown, label: Label, least: number, most: number): number {
      const given = value === '' ? Number.NaN : Number(value)
      if (!Number.isInteger(given) || given < least || given > most) {
        throw new Error(texts.range(texts.labels[label], least, most))
      }
      return given
    },

    manifest(value: unknown): string {
      const isText = typeof value === 'string' && value.trim() !== ''
      if (!isText || value.length > LONGEST.manifest) throw new Error(texts.manifest)
      return value
    },

    /** Pins a command to the cluster that was chosen when the person asked for it. */
    targetArgs(target: unknown, isHelm = false): string[] {
      if (!jsonObject(target)) throw new Error(texts.selectContext)
      const { context, kubeconfig, namespace } = target
      return [
        `--${isHelm ? 'kube-context' : 'context'}=${text(context, 'context')}`,
        ...(kubeconfig ? [`--kubeconfig=${text(kubeconfig, 'kubeconfig', LONGEST.path)}`] : []),
        ...(namespace && namespace !== '*' ? [`--namespace=${text(namespace, 'namespace')}`] : []),
      ]
    },

    /** `pods/web-1` */
    reference(value: unknown): string {
      const found = resource(value)
      return `${found.type}/${found.name}`
    },
    pod(value: unknown): string {
      const found = resource(value)
      if (found.type !== 'pods') throw new Error(texts.selectPod)
      return `${found.type}/${found.name}`
    },
  }
}

/** The target of a request, in the namespace of its resource. */
export function resourceTarget({ target, resource }: Record<string, unknown>): unknown {
  const namespace = jsonObject(resource) && resource.namespace
  return jsonObject(target) && namespace ? { ...target, namespace } : target
}

export const isEverywhere = (target: unknown): boolean =>
  jsonObject(target) && (target as Partial<Target>).namespace === '*'
