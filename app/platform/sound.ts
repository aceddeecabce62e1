interface Player {
  play: () => Promise<void>;
}

/** A short sound that answers at once, also while it still plays; loaded when it is first heard. */
export function createPlayer(file: string, playbackRate = 1): Player {
  let audio: HTMLAudioElement | undefined;
  return {
    async play() {
      try {
        audio ??= new Audio(file);
        Object.assign(audio, { playbackRate, currentTime: 0 });
        await audio.play();
      } catch {
        // a browser that forbids sounds; what they tell is seen as well
      }
    },
  };
}
