import type { Service } from '../service'
import { user } from './user'

/** One file a namespace, as in the app's catalogue of calls. */
export const routes: ((service: Service) => void)[] = [user]
