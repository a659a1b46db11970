#pragma once
#include <cstdint>
#include <optional>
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

  const float seconds;

 private:
  friend class AudioVoice;
  const bool loops;
  unsigned buffer = 0;  // name of the OpenAL buffer
};

// A source of sound on the device. It plays a clip, or samples that are fed to it.
class AudioVoice {
 public:
  struct Settings {
    float gain = 1;        // linear
    float pitch = 1;       // factor on the speed
    float brightness = 1;  // share of the high frequencies, 0 to 1
    bool hasReverb = false;
    std::optional<Vector3> position;  // in the scene; empty: the sound has no place, and is equally loud everywhere
    float fullVolumeDistance = 1;     // m; the sound is softer further away
  };

  AudioVoice(AudioOutput& output, const AudioClip& clip, float start = 0);  // start: s
  explicit AudioVoice(AudioOutput& output);                                 // for samples that are fed
  ~AudioVoice();
  AudioVoice(const AudioVoice&) = delete;
  AudioVoice& operator=(const AudioVoice&) = delete;

  void Start();  // starts or resumes it; does nothing while it plays, or after it has ended
  void Pause();
  void Set(const Settings& settings);
  bool IsAudible() const { return source != 0; }  // always false if the device had no free source; then all calls do nothing
  bool IsDone() const;  // a clip that doesn't loop has ended, all samples that were fed have been played, or it isn't audible

  // ---- for a voice without a clip. The samples have one channel.
  void Feed(std::span<const int16_t> samples);  // appends samples, and starts again if there were none left
  int CountQueuedSamples();                     // samples that were fed, but not played yet

 private:
  void SetEffects(const Settings& settings);  // must only be called if the device has effects
  void RecycleBuffers();                      // takes played buffers out of the queue, to use them again

  AudioOutput& output;
  unsigned source = 0;                // name of the OpenAL source; 0: there is none
  std::vector<unsigned> freeBuffers;  // names of OpenAL buffers
  int samplesInQueue = 0;             // includes those of the current buffer that have been played
};

}  // namespace engine
