/**
 * What the pointer, the wheel and the keys do on a canvas: moving the camera, selecting cards, and moving
 * and resizing them. The cards are the caller's; a gesture shows them where they would be and hands the
 * result over when it ends.
 */
import type { CanvasCard, CanvasPoint, CardLayout } from '@zarvo/contracts/daemon/content/canvas'
import {
  type Camera,
  canvasEditable,
  changeCard,
  presentationBounds,
  presentationLayout,
  screenToCanvas,
  type ViewSize,
} from '@zarvo/modules/canvas-core'
import { computed, onBeforeUnmount, onMounted, ref, shallowReactive, shallowRef, watch } from 'vue'
import { followPointer } from './follow-pointer.ts'
import { useCanvasCamera } from './use-canvas-camera.ts'

export interface CanvasInteractionOptions {
  stage: () => HTMLElement | null
  viewKey: string
  cards: () => readonly CanvasCard[]
  revision: () => number
  /** Cards can't be moved or resized now. */
  locked: () => boolean
  /** Saves new boxes over the revision that the gesture started from. */
  commit: (layouts: ReadonlyMap<string, CardLayout>, revision: number) => Promise<unknown>
  remove: () => void
  duplicate: () => void
  escape: () => void
}

type Change = 'move' | 'resize'
export type GestureKind = Change | 'pan' | 'select'

/**
 * What was true at the press. Moves are worked out from this start and not from the previous move,
 * so skipped events and rounding don't add up.
 */
interface Gesture {
  kind: GestureKind
  pointerId: number
  /** The element that holds the pointer. */
  holder: HTMLElement
  /**
   * In pixels of the window, as the pointer events have it.
   */
  start: CanvasPoint
  camera: Camera
  /**
   * For a marquee, the boxes of the cards as they show; for a move or a resize, the layouts of the
   * cards that change.
   */
  boxes: ReadonlyMap<string, CardLayout>
  selected: readonly string[]
  /** What is caught is added to what was selected. */
  additive: boolean
  /**
   * Stays true once the threshold was passed, even when the pointer comes back to where it
   * started.
   */
  moved: boolean
  /**
   * Taken at the press, so the save goes over the canvas that the person saw when the gesture
   * began.
   */
  revision: number
}

/** Less is a click, in pixels. */
const DRAG_THRESHOLD = 3
/**
 * Stands in for the height of a line when the wheel reports lines instead of pixels.
 */
const LINE_PIXELS = 16
const WHEEL_ZOOM = 0.008
/**
 * The two steps undo each other: 1.25 times 0.8 is 1.
 */
const STEP_IN = 1.25
const STEP_OUT = 0.8
const ARROWS: Partial<Record<string, CanvasPoint>> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
}
/** Controls over the surface, which keep their presses to themselves. */
const CONTROLS = '.board-hud, .board-zoom, .board-mode-toggle, .edge-label, .edge-control'
/**
 * A press on one of these starts no marquee, though it may still pan or zoom.
 */
const THINGS = '.board-card, .board-edge, .board-anchor'

const isWithin = (target: EventTarget | null, selector: string) =>
  target instanceof Element && target.closest(selector) !== null

export function useCanvasInteraction(options: CanvasInteractionOptions) {
  const { stage, cards, locked } = options
  const selected = shallowRef<readonly string[]>([])
  /** Each card asks with every step of a marquee, and there may be thousands. */
  const selectedIds = computed(() => new Set(selected.value))
  const isSelected = (id: string): boolean => selectedIds.value.has(id)
  const active = ref('')
  const focused = ref('')
  const panTool = ref(false)
  const space = ref(false)
  const zoomHeld = ref(false)
  const zoomAlt = ref(false)
  // With both keys held, the space bar wins and the canvas pans.
  const zoomTool = computed(() => zoomHeld.value && !space.value)
  const dragging = ref(false)
  const marquee = shallowRef<CardLayout>()
  /** The cards in hand, where they would be. */
  const draft = shallowReactive(new Map<string, CardLayout>())

  // What doesn't change keeps its object: a drag draws only the cards that it moves.
  const saved = computed(() => {
    // A layout is what gestures change and save; a box is the room that the card takes up as it is
    // shown.
    const layouts = new Map(cards().map((card) => [card.id, presentationLayout(card)]))
    return { layouts, boxes: boxesOf(layouts) }
  })
  const boxesOf = (layouts: ReadonlyMap<string, CardLayout>) =>
    new Map(
      cards().flatMap((card) => {
        const layout = layouts.get(card.id)
        return layout ? [[card.id, presentationBounds(card, layout)] as const] : []
      }),
    )
  // Entries of the draft come last and so replace the saved ones. Without a draft the saved map
  // itself is handed out, and nothing that depends on it has to change.
  const layouts = computed(() =>
    draft.size > 0 ? new Map([...saved.value.layouts, ...draft]) : saved.value.layouts,
  )
  const boxes = computed((): ReadonlyMap<string, CardLayout> =>
    draft.size > 0 ? new Map([...saved.value.boxes, ...boxesOf(draft)]) : saved.value.boxes,
  )

  const view = useCanvasCamera({ stage, viewKey: options.viewKey, boxes: () => boxes.value })
  const { camera, overview, point } = view

  // One gesture at a time: start() refuses another while this is set, and end() clears it.
  let gesture: Gesture | undefined
  /** What a gesture has changed is being saved; until then nothing else moves. */
  const committing = ref(false)
  let pendingMove: PointerEvent | undefined
  let frame = 0

  // The active card is the last one unless the caller names another; an empty selection has none,
  // which is the empty string.
  function select(ids: readonly string[], primary = ids.at(-1) ?? ''): void {
    selected.value = ids
    active.value = primary
  }

  function endFocus(): void {
    focused.value = ''
    if (overview.value) camera.value = overview.value
    overview.value = undefined
  }

  /** Looks at one card alone, or at all of them again. */
  function focus(id: string): void {
    if (id === focused.value) return endFocus()
    // Kept when the focus goes straight from one card to another, so that ending it leads back to
    // the camera from before the first.
    overview.value ??= camera.value
    focused.value = id
    select([id])
    view.fit([id])
  }

  function zoom(scale: number, at?: CanvasPoint): void {
    // A pan sets the camera from where it started and would undo a zoom made in between.
    if (!gesture) view.zoom(scale, at)
  }

  /** In use, a card's content scrolls by itself. */
  function wheel(event: WheelEvent, interact = false): void {
    const isZoom = event.ctrlKey || event.metaKey
    if (isWithin(event.target, '[data-editor-menu-popup]')) return
    if (interact && !isZoom && isWithin(event.target, '.card-content')) return
    // Also during a gesture, which ignores the wheel: the browser would otherwise scroll or zoom
    // the page.
    event.preventDefault()
    if (gesture) return
    const pages = stage()?.clientHeight ?? 0
    // The wheel counts in pixels, lines or pages, by deltaMode 0, 1 or 2. Three lines are 48
    // pixels.
    const unit = [1, LINE_PIXELS, pages][event.deltaMode] ?? 1
    if (isZoom) {
      // The exponent makes equal turns back and forth cancel out. A turn of 100 pixels gives a
      // factor of about 0.45, and the same turn back about 2.23.
      const scale = camera.value.scale * Math.exp(-event.deltaY * unit * WHEEL_ZOOM)
      zoom(scale, point(event.clientX, event.clientY))
      return
    }
    const { x, y, scale } = camera.value
    // The camera's place is in screen pixels, so the distance isn't divided by the scale.
    camera.value = { x: x - event.deltaX * unit, y: y - event.deltaY * unit, scale }
  }

  /** A press on the surface itself. */
  function background(event: PointerEvent): void {
    // This comes before the tools, so the controls can be pressed while a zoom or pan tool is on.
    if (isWithin(event.target, CONTROLS)) return
    if (event.button === 0 && zoomTool.value) {
      event.preventDefault()
      stage()?.focus({ preventScroll: true })
      const factor = event.altKey ? STEP_OUT : STEP_IN
      zoom(camera.value.scale * factor, point(event.clientX, event.clientY))
    } else if (event.button === 1 || space.value || panTool.value) start(event, 'pan')
    else if (!isWithin(event.target, THINGS)) start(event, 'select')
  }

  function start(event: PointerEvent, wanted: GestureKind, id = ''): void {
    const surface = stage()
    // Buttons above 1, such as the right one, start nothing. While a result is being saved, the
    // draft still holds it, and a new gesture would mix with it.
    if (!surface || gesture || committing.value || event.button > 1) return
    // The middle button, the space bar and the pan tool turn a press on a card into a pan too. It
    // changes no card, so it also works while the canvas is locked.
    const kind = event.button === 1 || space.value || panTool.value ? 'pan' : wanted
    const isChange = kind === 'move' || kind === 'resize'
    if (isChange && locked()) return
    event.preventDefault()
    const before = selected.value
    if (id && kind !== 'pan') {
      if (kind === 'move' && event.shiftKey) {
        // With Shift a press on a card only adds it or takes it out, and no move begins. With a
        // and b selected, a press on b leaves a.
        select(before.includes(id) ? before.filter((other) => other !== id) : [...before, id])
        return
      }
      // A card that is already selected keeps the others selected, so that they move together; it
      // becomes the active one. This has to come before startBoxes(), which reads the selection.
      select(before.includes(id) ? before : [id], id)
    }
    // The pressed control holds the pointer, or its double-click would go elsewhere.
    const pressed = event.currentTarget instanceof HTMLElement ? event.currentTarget : surface
    const holder = kind === 'move' ? pressed : surface
    const isCompact = cards().some((card) => card.id === id && card.compact)
    ;(isCompact ? holder : surface).focus({ preventScroll: true })
    // The moves keep coming to the holder when the pointer leaves it.
    holder.setPointerCapture(event.pointerId)
    gesture = {
      kind,
      pointerId: event.pointerId,
      holder,
      start: { x: event.clientX, y: event.clientY },
      camera: camera.value,
      boxes: startBoxes(kind, id),
      selected: before,
      additive: event.shiftKey,
      moved: false,
      revision: options.revision(),
    }
    if (kind === 'select') {
      marquee.value = { ...point(event.clientX, event.clientY), width: 0, height: 0 }
      // A plain click on the surface therefore clears the selection; with Shift it stays.
      if (!event.shiftKey) select([])
    }
    dragging.value = true
  }

  function startBoxes(kind: GestureKind, id: string): ReadonlyMap<string, CardLayout> {
    if (kind === 'select') return boxes.value
    // A resize changes just the card whose handle was pressed, whatever else is selected.
    const changed = kind === 'move' ? selected.value : [id]
    return pick(layouts.value, changed)
  }

  function onMove(event: PointerEvent): void {
    if (zoomHeld.value) zoomAlt.value = event.altKey
    if (event.pointerId !== gesture?.pointerId) return
    // Several moves may come before the next frame; the last one counts, and the cards are drawn
    // once.
    pendingMove = event
    frame ||= requestAnimationFrame(applyMove)
  }

  function applyMove(): void {
    // end() calls this directly as well, and a frame still waiting must not run after it.
    cancelAnimationFrame(frame)
    frame = 0
    const event = pendingMove
    pendingMove = undefined
    if (!event || !gesture) return
    const { kind, start: from, camera: before } = gesture
    const delta = { x: event.clientX - from.x, y: event.clientY - from.y }
    // A shift of 2 by 2 pixels is about 2.8 and still a click; 3 by 1 is about 3.2 and a drag.
    gesture.moved ||= Math.hypot(delta.x, delta.y) > DRAG_THRESHOLD
    if (kind === 'pan') {
      camera.value = { ...before, x: before.x + delta.x, y: before.y + delta.y }
    } else if (kind === 'select') spanMarquee(gesture, event)
    else {
      for (const [id, box] of gesture.boxes) {
        // The distance is in screen pixels, so the scale goes with it. The draft fills even below
        // the threshold; end() then discards it.
        draft.set(id, changeCard(box, kind, delta, before.scale))
      }
    }
  }

  function spanMarquee(selecting: Gesture, event: PointerEvent): void {
    const a = point(selecting.start.x, selecting.start.y)
    const b = point(event.clientX, event.clientY)
    // The pointer may go up or left of the start: from (200, 150) to (120, 90) gives a marquee at
    // (120, 90), 80 wide and 60 high.
    const [x, y] = [Math.min(a.x, b.x), Math.min(a.y, b.y)]
    const [right, bottom] = [Math.max(a.x, b.x), Math.max(a.y, b.y)]
    marquee.value = { x, y, width: right - x, height: bottom - y }
    const from = screenToCanvas(selecting.camera, { x, y })
    const to = screenToCanvas(selecting.camera, { x: right, y: bottom })
    const isHit = ({ id }: CanvasCard) => {
      const box = selecting.boxes.get(id)
      // While one card is looked at alone, the others can't be caught.
      if (!box || (focused.value && focused.value !== id)) return false
      // Touching edges don't count: a card from 0 to 300 isn't caught by a marquee that begins at
      // 300.
      const overlapsAcross = box.x < to.x && box.x + box.width > from.x
      return overlapsAcross && box.y < to.y && box.y + box.height > from.y
    }
    const hits = selecting.moved ? cards().filter(isHit) : []
    const kept = selecting.additive ? selecting.selected : []
    // The set keeps a card from being listed twice when Shift adds one that was selected before.
    // Leaving a card out of the marquee again drops it, as the hits are found anew.
    select([...new Set([...kept, ...hits.map(({ id }) => id)])])
  }

  /** Ends a gesture with its result, or takes it back. */
  function end(event?: PointerEvent, cancel = false): void {
    // A second finger or pen can't end the gesture; a call without an event ends whichever is
    // under way.
    if (!gesture || (event && event.pointerId !== gesture.pointerId)) return
    // Brings in a move that still waits for its frame, so the cards end where the pointer was last
    // seen. It needs the gesture and so comes before that is cleared.
    if (!cancel) applyMove()
    cancelAnimationFrame(frame)
    frame = 0
    pendingMove = undefined
    const ended = gesture
    gesture = undefined
    dragging.value = false
    marquee.value = undefined
    if (ended.holder.hasPointerCapture(ended.pointerId)) {
      ended.holder.releasePointerCapture(ended.pointerId)
    }
    // Taking back restores the camera of a pan and the selection of a marquee. Cards that were
    // being moved return to their saved places and stay selected.
    if (cancel) {
      draft.clear()
      if (ended.kind === 'pan') camera.value = ended.camera
      if (ended.kind === 'select') select(ended.selected)
      return
    }
    // A press that stayed within the threshold saves nothing.
    if (ended.moved && draft.size > 0) void commitDraft(ended.revision)
    else draft.clear()
  }

  /** The cards stay where they were put until the canvas that has them there is known. */
  async function commitDraft(revision: number) {
    committing.value = true
    try {
      // A copy is handed over, since the draft is emptied afterwards.
      await options.commit(new Map(draft), revision)
    } finally {
      committing.value = false
      // Runs after a failure too, and the cards then show where they were saved.
      draft.clear()
    }
  }

  function nudge(event: KeyboardEvent, id: string, kind: Change): void {
    const arrow = ARROWS[event.key]
    // While a step is being saved, further arrow presses are passed over and not queued.
    if (!arrow || locked() || gesture || committing.value) return
    event.preventDefault()
    event.stopPropagation()
    const length = event.shiftKey ? 10 : 1
    const step = { x: arrow.x * length, y: arrow.y * length }
    // The arrows move the whole selection if this card is part of it; a resize is for this card
    // alone.
    const ids = kind === 'move' && isSelected(id) ? selected.value : [id]
    const compact = new Set(cards().flatMap((card) => (card.compact ? [card.id] : [])))
    // Compact cards are moved like others, but keep their size.
    const isChanged = (other: string) => kind === 'move' || !compact.has(other)
    const changed = pick(layouts.value, ids.filter(isChanged))
    if (changed.size === 0) return
    // The step is already in canvas units, so it goes as far at any zoom; the scale is therefore
    // 1.
    for (const [other, box] of changed) draft.set(other, changeCard(box, kind, step, 1))
    void commitDraft(options.revision())
  }

  function onKeydown(event: KeyboardEvent): void {
    const { target, key, code } = event
    const surface = stage()
    // Keys that were handled already, that compose a character or that go into a text field are
    // left alone.
    if (event.defaultPrevented || event.isComposing || canvasEditable(target)) return
    // The listener is on the window, so keys pressed outside this canvas have to be turned away
    // here.
    if (!surface || !(target instanceof Node) || !surface.contains(target)) return
    zoomAlt.value = event.altKey
    if (key === 'Escape') {
      event.preventDefault()
      // Cancels first and ends the focus last: a cancelled pan puts back its own camera, which
      // would otherwise replace the overview.
      blur()
      options.escape()
      if (focused.value) endFocus()
      return
    }
    const isCommand = event.ctrlKey || event.metaKey
    const letter = key.toLowerCase()
    // On a button, the space bar has to press the button.
    if (code === 'Space' && !isWithin(target, 'button')) {
      event.preventDefault()
      space.value = true
    } else if (code === 'KeyZ' && !isCommand) {
      event.preventDefault()
      zoomHeld.value = true
      surface.focus({ preventScroll: true })
    } else if (isCommand && letter === 'a') {
      event.preventDefault()
      select(focused.value ? [focused.value] : cards().map(({ id }) => id))
    } else if (isCommand && letter === 'd') {
      event.preventDefault()
      // A held key repeats, and would otherwise make copy after copy.
      if (!event.repeat && !gesture && !committing.value) options.duplicate()
    } else if ((key === 'Delete' || key === 'Backspace') && !isCommand && !event.altKey) {
      event.preventDefault()
      if (!event.repeat && !gesture) options.remove()
    } else if (target === surface && selected.value.length > 0) {
      // Arrows move cards only when the surface itself has the focus; inside a card they belong to
      // whatever is focused there.
      nudge(event, active.value || selected.value[0]!, 'move')
    }
  }

  // Doesn't ask where the key was released, so a held tool ends even if the focus has moved out of
  // the canvas.
  function onKeyup({ code, altKey }: KeyboardEvent): void {
    if (code === 'Space') space.value = false
    if (code === 'KeyZ') zoomHeld.value = false
    zoomAlt.value = altKey
  }

  // The release of a held key may never arrive here, so the held tools are let go along with the
  // gesture.
  function blur(): void {
    space.value = false
    zoomHeld.value = false
    end(undefined, true)
  }

  watch(
    () => cards().map(({ id }) => id),
    (ids) => {
      // Cards that are gone must not stay selected, or later actions would name them. The
      // selection is left as it is when nothing was lost, which also keeps the active card.
      const kept = selected.value.filter((id) => ids.includes(id))
      if (kept.length < selected.value.length) select(kept)
      if (focused.value && !ids.includes(focused.value)) endFocus()
    },
  )

  followPointer({ move: onMove, release: (event) => end(event), cancel: blur })
  // One abort takes both listeners off. The controller can be passed as the options itself,
  // because it has a signal property.
  const ended = new AbortController()
  onMounted(() => {
    window.addEventListener('keydown', onKeydown, ended)
    // Listens in the capture phase, so a release is heard even when something inside the page
    // stops the event.
    window.addEventListener('keyup', onKeyup, { capture: true, signal: ended.signal })
  })
  onBeforeUnmount(() => ended.abort())

  return {
    camera,
    selected,
    isSelected,
    active,
    focused,
    panTool,
    space,
    zoomHeld,
    zoomAlt,
    zoomTool,
    dragging,
    committing,
    marquee,
    layouts,
    boxes,
    /** The box of one card, for whoever draws it: it changes only with that card. */
    boxOf(card: CanvasCard): CardLayout {
      // Asks for this card's key alone, so a drag of other cards doesn't redraw it.
      const moved = draft.get(card.id)
      if (moved) return presentationBounds(card, moved)
      return saved.value.boxes.get(card.id) ?? card.layout
    },
    /** Without what a gesture has moved. */
    settledBoxes: computed((): ReadonlyMap<string, CardLayout> => saved.value.boxes),
    point,
    worldPoint: view.worldPoint,
    size: (): ViewSize => ({
      width: stage()?.clientWidth ?? 0,
      height: stage()?.clientHeight ?? 0,
    }),
    select,
    /** A press on a card was a move already; only the keyboard and assistive technology click without one. */
    selectByKey({ detail }: MouseEvent, id: string): void {
      // Clicks made with a pointer have a detail of at least 1, those from the keyboard 0.
      if (detail === 0) select([id])
    },
    fit: (id?: string) => view.fit(id === undefined ? undefined : [id]),
    fitAll(): void {
      // Cleared directly and not through endFocus(), which would first bring back the old camera.
      focused.value = ''
      overview.value = undefined
      view.fit()
    },
    focus,
    zoom,
    wheel,
    background,
    start,
    end,
    nudge,
    blur,
  }
}

export type CanvasInteraction = ReturnType<typeof useCanvasInteraction>

/**
 * Ids without a box are left out, such as a card that has just been removed.
 */
const pick = (boxes: ReadonlyMap<string, CardLayout>, ids: readonly string[]) =>
  new Map(
    ids.flatMap((id) => {
      const box = boxes.get(id)
      return box ? [[id, box] as const] : []
    }),
  )
