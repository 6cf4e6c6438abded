/**
 * Conditions on the rows of stored results. A line of a report may have no result: as the newest of its trend it would
 * hide the one before, and nobody counts it.
 */
export const HAS_RESULT = {
  observations: `(trim(raw_value) <> '' OR normalized_value IS NOT NULL)`,
  user_lab_concept_observations: `(
    trim(raw_value) <> '' OR trim(ordinal_value) <> '' OR trim(category_value) <> ''
    OR coalesce(normalized_value, numeric_value) IS NOT NULL)`,
} as const
