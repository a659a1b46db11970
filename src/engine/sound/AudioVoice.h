#pragma once
#include <cstdint>
#include <span>
#include <vector>
#include "engine/core/Maths.h"
#include "engine/sound/Sound.h"

namespace engine {

class AudioOutput;

// A recording that was copied to the sound device.
class AudioClip {
 public:
  explicit AudioClip(const Recording& recording);
  ~AudioClip();
  AudioClip(const AudioClip&) = delete;
  AudioClip& operator=(const AudioClip&) = delete;
  const bool loops;
  const int channels;
  const float seconds;

 private:
  friend class AudioVoice;
  unsigned buffer = 0;
};

// A source of sound that plays a clip, or samples that are fed to it.
class AudioVoice {
 public:
  struct Settings {
    float gain = 1;             // linear
    float pitch = 1;            // factor on the speed
    float brightness = 1;       // share of the high frequencies, 0 to 1
    bool isPositional = false;  // false: the sound has no place, and is equally loud everywhere
    bool hasReverb = false;
    Vector3 position{0};
    float fullVolumeDistance = 1;  // m
  };
  AudioVoice(AudioOutput& output, const AudioClip* clip, float start = 0);  // clip: null if samples are fed; start: s
  ~AudioVoice();
  AudioVoice(const AudioVoice&) = delete;
  AudioVoice& operator=(const AudioVoice&) = delete;

  void Start();  // starts or resumes it; does nothing while it plays, or after it has ended
  void Pause();
  bool IsDone() const;  // a clip that doesn't loop has ended, or all samples that were fed have been played
  void Set(const Settings& settings);
  // Number of samples that were fed, but not yet played. If the device had no free source, the voice is inaudible. Then this
  // returns the number for a whole second, so that the caller computes no samples in vain.
  int QueuedSamples();
  void Feed(std::span<const int16_t> samples);  // appends samples, and starts again if there were none left

 private:
  void RecycleBuffers();  // takes played buffers out of the queue, to use them again

  AudioOutput& output;
  unsigned source = 0;                // name of the OpenAL source; 0: the device has no free one, so this is inaudible
  std::vector<unsigned> freeBuffers;  // names of OpenAL buffers
  int samplesInQueue = 0;             // includes those of the current buffer that have been played
};

}  // namespace engine
