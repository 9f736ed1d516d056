/*
 * Keeps the list of a doll's devices in step with the service while the user edits, binds and
 * unbinds them. Remark and auto-update share `update`, which hands the old and the new value to an
 * optimistic change and reports the outcome. Unbinding is not optimistic: it asks first, waits for
 * the service and only then drops the row. The page sees `shown`, the list narrowed by the
 * keyword.
 */
import { computed, proxyRefs, ref, type Ref } from 'vue'
import { api } from '@/api'
import { isRefusal } from '@/api/errors'
import type { BoundDevice, DeviceChange } from '@/api/modules/device'
import { askConfirm } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure, succeeds } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { createOptimistic } from '@/utils/async/optimistic'
import { createOnce, ensureDeleted } from '@/utils/async/write'
import { matchesKeyword } from '@/utils/format/search'

export const maxRemarkLength = 64

/** The devices of one doll, and the changes to them. */
export function useDevices(agentId: Ref<string>) {
  const keyword = ref('')
  // The id is read when a load starts, so a new `agentId` takes effect with the next load. A
  // refused load is reported here only if rows are already there.
  const list = useLoader(async () => (await api.device.getAgentBindDevices(agentId.value)).data, {
    onError(error): void {
      if (list.data && isRefusal(error)) showFailure(error, t('common.loadFailed'))
    },
  })
  const firmwareTypes = useLoader(async () => (await api.dict.getDictDataByType('FIRMWARE_TYPE')).data)
  void firmwareTypes.load()

  // Until the firmware types arrive, or when the board is not among them, the raw board code
  // serves as the name.
  const nameOf = ({ board }: BoundDevice) =>
    firmwareTypes.data?.find(({ key }) => key === board)?.name || board || t('device.unknownDevice')

  const change = createOptimistic<DeviceChange>()

  async function update(
    device: BoundDevice,
    field: keyof DeviceChange,
    to: DeviceChange,
    successText: string,
  ) {
    // Kept for a comparison by identity after the save: a different array means that the list was
    // replaced in the meantime.
    const rows = list.data
    try {
      // The key joins device and field, so a remark and an auto-update change of one device are
      // handled as separate changes.
      await change(`${device.id}:${field}`, {
        from: { [field]: device[field] },
        to,
        // By id, because a reload may have replaced the row.
        show: fields => Object.assign(list.data?.find(({ id }) => id === device.id) ?? {}, fields),
        async save() {
          await api.device.updateDeviceInfo(device.id, to)
          // A list that was requested meanwhile may hold the old value.
          if (list.loading || list.data !== rows) void list.load()
        },
      })
      showToast(successText, { icon: 'success' })
      return true
    } catch (error) {
      showFailure(error, t('common.fail'))
      return false
    }
  }

  const setAutoUpdate = (device: BoundDevice, on: boolean) =>
    update(
      device,
      'autoUpdate',
      { autoUpdate: on ? 1 : 0 },
      t(on ? 'device.otaEnabled' : 'device.otaDisabled'),
    )

  /** False when the remark was refused. */
  async function setRemark(device: BoundDevice, text: string) {
    // Trimmed before it is measured, so outer spaces do not count towards the limit: 64 characters
    // pass and 65 are refused. An unchanged remark returns true without a request, and a missing
    // alias equals an empty one.
    const alias = text.trim()
    if (alias.length <= maxRemarkLength)
      return alias === (device.alias ?? '') || update(device, 'alias', { alias }, t('device.remarkSaved'))
    showToast(t('device.remarkTooLong'))
    return false
  }

  const bind = createOnce({
    send: api.device.bindDevice,
    list: async () => (await api.device.getAgentBindDevices(agentId.value)).data,
  })

  async function unbind({ id }: BoundDevice) {
    const confirmed = await askConfirm({
      title: t('device.unbindDevice'),
      content: t('device.confirmUnbind'),
      confirmText: t('common.confirm'),
      tone: 'danger',
    })
    if (!confirmed) return
    const unbinding = ensureDeleted(() => api.device.unbindDevice(id))
    // On a failure the row stays in the list.
    if (!(await succeeds(unbinding, t('device.unbindFailed')))) return
    showToast(t('device.deviceUnbound'), { icon: 'success' })
    // Removed by hand before the reload, so the device disappears at once and stays away even if
    // the reload fails.
    list.data = list.data?.filter(device => device.id !== id)
    await list.load()
  }

  const shown = computed(() =>
    (list.data ?? []).filter(({ macAddress, alias }) => matchesKeyword(keyword.value, macAddress, alias)),
  )
  return proxyRefs({ list, keyword, shown, nameOf, setAutoUpdate, setRemark, bind, unbind })
}
