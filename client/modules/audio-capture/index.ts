/** Captures the sound of a source in the frames that the transcriber takes. */
// The build makes a program of its own of the worklet and answers its address.
// oxlint-disable-next-line import/default
import workletAddress from './capture-worklet.ts?worker&url'

/**
 * A node that takes one source of sound, mixes it to mono and calls the listener with every frame of
 * 100 ms. The context must run at the sample rate of transcription.
 */
export async function createCaptureNode(
  context: AudioContext,
  listener: (samples: Float32Array) => void,
): Promise<AudioWorkletNode> {
  await context.audioWorklet.addModule(workletAddress)
  const node = new AudioWorkletNode(context, 'zarvo-capture', {
    numberOfInputs: 1,
    numberOfOutputs: 1,
    channelCount: 1,
    channelCountMode: 'explicit',
    channelInterpretation: 'speakers',
  })
  node.port.addEventListener('message', ({ data }) => listener(data))
  node.port.start()
  return node
}
