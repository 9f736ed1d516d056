/** Every call of the service, by feature. */
export * as api from './modules'
