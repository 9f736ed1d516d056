import { isFullMakeup, isHead, isMakeup, tabOf, type Part } from './part'

/**
 * The parts that a new part displaces besides the one in its own slot. A head displaces the head with the other eye
 * state and all makeup; a full makeup and any other makeup displace each other.
 */
export function displacedBy<Worn extends Part>(part: Part, worn: Worn[]): Worn[] {
  const others = worn.filter(other => tabOf(other) !== tabOf(part))
  if (isHead(part)) return others.filter(other => isHead(other) || isMakeup(other))
  if (isMakeup(part)) return others.filter(isFullMakeup(part) ? isMakeup : isFullMakeup)
  return []
}
