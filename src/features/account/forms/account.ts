import { computed, reactive, ref, type Ref } from 'vue'
import { isEmail, isPhoneNumber } from '../account'

/** The phone number or the e-mail address by which a form knows the user. What was typed stays when the kind changes. */
export function useAccount(byEmail: Ref<boolean>) {
  const areaCode = ref('+86')
  const mobile = ref('')
  const email = ref('')
  return reactive({
    areaCode,
    mobile,
    email,
    type: computed(() => (byEmail.value ? 'email' : 'phone')),
    /** As the service takes it. */
    text: computed(() => (byEmail.value ? email.value : areaCode.value + mobile.value)),
    isValid: computed(() => (byEmail.value ? isEmail(email.value) : isPhoneNumber(mobile.value))),
    /** What to say when it is not valid. */
    fault: computed(() => (byEmail.value ? 'auth.invalidEmail' : 'auth.invalidPhone')),
    /** What to say when the code that was sent there is missing. */
    codeFault: computed(() => (byEmail.value ? 'auth.emailCodeRequired' : 'auth.smsCodeRequired')),
  })
}
