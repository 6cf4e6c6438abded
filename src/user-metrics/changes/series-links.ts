import { findRow } from '@/store/row-look-up'
import type {
  UserMetric,
  UserMetricGroupSeriesLink,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'
import { unitConversionSnapshot } from '@/user-metrics/snapshot-queries'

/** The link of a new series, which is drawn on a lane of its own. */
export function linkToItself(
  metricId: string,
  groupId: string,
  made: Pick<UserMetricGroupSeriesLink, 'revision' | 'createdAt' | 'updatedAt'>,
): UserMetricGroupSeriesLink {
  return {
    id: `series-link-${metricId}`,
    groupId,
    metricId,
    anchorMetricId: metricId,
    conversionIndicatorId: null,
    conversionFromUnit: null,
    conversionToUnit: null,
    conversionMultiplier: null,
    conversionOffset: null,
    ...made,
  }
}

/** Draws a series on the lane of its anchor, which may be itself. It keeps its one link wherever it goes. */
export function linkSeries(
  snapshot: UserMetricRepositorySnapshot,
  metric: UserMetric,
  anchor: UserMetric,
  groupId: string,
  now: string,
): UserMetricGroupSeriesLink {
  const current = findRow(snapshot.groupSeriesLinks, 'metricId', metric.id)
  const conversion = unitConversionSnapshot(snapshot, metric, anchor)
  return {
    id: current?.id ?? `series-link-${metric.id}`,
    groupId,
    metricId: metric.id,
    anchorMetricId: anchor.id,
    conversionIndicatorId: conversion?.indicatorId ?? null,
    conversionFromUnit: conversion?.fromUnit ?? null,
    conversionToUnit: conversion?.toUnit ?? null,
    conversionMultiplier: conversion?.multiplier ?? null,
    conversionOffset: conversion?.offset ?? null,
    revision: (current?.revision ?? 0) + 1,
    createdAt: current?.createdAt ?? now,
    updatedAt: now,
  }
}
