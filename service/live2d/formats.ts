/** The files of a model package, as far as the local service and its runtime read them. */
export interface ModelSettings {
  FileReferences: {
    Expressions?: { Name: string; File: string }[]
    Motions?: Record<string, { File: string }[]>
  }
  Groups?: { Name: string; Ids: string[] }[]
}

/** Each value is added to its parameter. */
export interface ExpressionFile {
  Parameters: { Id: string; Value: number }[]
}

/** `Segments` is a point (seconds, value) and then segments: a type and one point, or three for type 1. */
export interface MotionFile {
  Meta: { Duration: number }
  Curves: { Id: string; Segments: number[] }[]
}
