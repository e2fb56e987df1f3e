/**
 * What a plugin's manifest says about content: the types of record it owns and the relations it
 * adds. The plugin platform has checked the manifest; here an entry that could not be used is left
 * out, so that one bad entry never bars the others.
 */

import { jsonObject, jsonObjects } from '@zarvo/basics/json'
import { contentRecordKind } from '@zarvo/contracts/daemon/content/identity'
import { RELATION_LIMITS } from '@zarvo/contracts/daemon/content/relations'
import type { DeclaredPredicate, DeclaredRecordType } from '@zarvo/content-engine'

export interface PluginDeclarations {
  recordTypes: DeclaredRecordType[]
  predicates: Omit<DeclaredPredicate, 'available'>[]
}

export function declarationsOf(pluginId: string, manifest: unknown): PluginDeclarations {
  const contributes = jsonObject(manifest) ? manifest.contributes : undefined
  if (!jsonObject(contributes)) return { recordTypes: [], predicates: [] }
  return {
    recordTypes: jsonObjects(contributes.resources).flatMap(
      ({ type, schema, titleField, searchFields }) =>
        // An entry without a schema presents one of the application's own kinds.
        typeof type === 'string' && jsonObject(schema) && typeof titleField === 'string'
          ? [
              {
                kind: contentRecordKind(pluginId, type),
                schema,
                titleField,
                searchFields: Array.isArray(searchFields) ? searchFields.filter(isText) : [],
              },
            ]
          : [],
    ),
    predicates: jsonObjects(contributes.predicates)
      .slice(0, RELATION_LIMITS.pluginPredicates)
      .flatMap(({ code, label, inverseLabel }) =>
        isText(code) && isText(label) && isText(inverseLabel)
          ? [{ code: `${pluginId}/${code}`, label, inverseLabel }]
          : [],
      ),
  }
}

function isText(value: unknown): value is string {
  return typeof value === 'string'
}
