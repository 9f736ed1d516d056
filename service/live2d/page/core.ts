/** A model's parameters. Those that were never set are 0, but the eyes start open. */
export class Parameters {
  readonly values: Record<string, number> = { ParamEyeLOpen: 1, ParamEyeROpen: 1 }

  setParameterValueById(id: string, value: number, weight = 1) {
    this.values[id] = (this.values[id] ?? 0) * (1 - weight) + value * weight
  }
}
