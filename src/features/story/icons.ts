import {
  ArrowRight,
  Check,
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  CircleAlert,
  createLucideIcon,
  Ellipsis,
  FastForward,
  File,
  Lightbulb,
  MessageSquare,
  Moon,
  Pencil,
  RotateCw,
  Share,
  Sun,
  Volume1,
} from 'lucide-vue-next'

const pathIcon = (name: string, d: string, fill = 'none') =>
  createLucideIcon(name, [['path', { key: name, d, fill }]])

export const storyIconSvgs = {
  back: ChevronLeft,
  menu: pathIcon('menu', 'M4 6h16M4 12h16M4 18h10'),
  more: Ellipsis,
  sun: Sun,
  moon: Moon,
  down: ChevronDown,
  share: Share,
  chat: MessageSquare,
  reload: RotateCw,
  volume: Volume1,
  pause: pathIcon('pause', 'M8.5 5v14M15.5 5v14'),
  forward: FastForward,
  chevLeft: ChevronLeft,
  chevRight: ChevronRight,
  bulb: Lightbulb,
  send: ArrowRight,
  spark: pathIcon(
    'spark',
    'M12 3c.8 5.4 3.6 8.2 9 9-5.4.8-8.2 3.6-9 9-.8-5.4-3.6-8.2-9-9 5.4-.8 8.2-3.6 9-9Z',
    'currentColor',
  ),
  pencil: Pencil,
  alert: CircleAlert,
  engineAny: File,
  tick: Check,
}

export type StoryIconName = keyof typeof storyIconSvgs
