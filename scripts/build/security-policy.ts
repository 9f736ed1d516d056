import { createHash } from 'node:crypto'
import type { Plugin } from 'vite'

/** Writes the page's Content-Security-Policy beside it, for the server to send as a header. */
export const securityPolicyPlugin = (): Plugin => ({
  name: 'security-policy',
  apply: 'build',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      const page = bundle['index.html']
      const script = page?.type === 'asset' && /<script>([^]*?)<\/script>/.exec(String(page.source))
      if (!script) throw new Error('index.html has no inline script')
      const hash = createHash('sha256').update(script[1]).digest('base64')
      const policy = [
        "default-src 'self'",
        `script-src 'self' 'sha256-${hash}' 'wasm-unsafe-eval'`,
        "style-src 'self' 'unsafe-inline'",
        "img-src 'self' https: data: blob:",
        "media-src 'self' https: data: blob:",
        "connect-src 'self' https: wss: data: blob:",
        "worker-src 'self'",
        'frame-src https: http:',
        "object-src 'none'",
        "base-uri 'none'",
        "form-action 'none'",
        "frame-ancestors 'none'",
      ]
      this.emitFile({ type: 'asset', fileName: 'content-security-policy.txt', source: policy.join('; ') })
    },
  },
})
