import { computed, reactive, ref, type Ref } from 'vue'
import { isEmail, isPhoneNumber } from '../account'

/** A form's account identifier: phone number or e-mail address. Each keeps its text when the kind changes. */
export function useAccount(byEmail: Ref<boolean>) {
  const areaCode = ref('+86')
  const mobile = ref('')
  const email = ref('')
  return reactive({
    areaCode,
    mobile,
    email,
    type: computed(() => (byEmail.value ? 'email' : 'phone')),
    /** In the service's format. */
    text: computed(() => (byEmail.value ? email.value : areaCode.value + mobile.value)),
    isValid: computed(() => (byEmail.value ? isEmail(email.value) : isPhoneNumber(mobile.value))),
    /** The message for an invalid value. */
    fault: computed(() => (byEmail.value ? 'auth.invalidEmail' : 'auth.invalidPhone')),
    /** The message for a missing verification code. */
    codeFault: computed(() => (byEmail.value ? 'auth.emailCodeRequired' : 'auth.smsCodeRequired')),
  })
}
