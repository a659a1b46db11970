#pragma once
#include <AL/alc.h>
#include <cstdint>
#include <fstream>
#include <future>
#include <span>
#include <string>
#include <utility>
#include <vector>
#include "engine/core/Maths.h"
#include "engine/sound/Sound.h"

namespace engine {

// The target of all sounds: the sound device, a file (--sound FILE.wav, which works without a device), or nothing. In the last case
// there are no voices, and recordings aren't created.
// The device is opened and closed in another thread, since its service may take long or not answer at all.
class AudioOutput {
 public:
  explicit AudioOutput(const std::string& file = "");  // "": the sound device, unless the game runs without a window
  ~AudioOutput();
  AudioOutput(const AudioOutput&) = delete;
  AudioOutput& operator=(const AudioOutput&) = delete;

  static std::string outputFile;  // argument of --sound
  bool IsSilent() const { return !context; }
  bool PollDevice();                                   // to be called each frame; true once the device was opened
  bool IsLost() const;                                 // the device was unplugged, or its service has ended
  float BurstSeconds() const { return burstSeconds; }  // of sound that the device may take at once
  void SetListener(Vector3 position, Vector3 forward, Vector3 up);
  void SetMuted(bool muted);
  void SetReverb(float gain);    // 0 to 1
  void Advance(double seconds);  // writes that much sound into the file

 private:
  friend class AudioVoice;
  using Device = std::pair<ALCdevice*, ALCcontext*>;  // null: there is no device
  static Device OpenDevice();
  void OpenFile(const std::string& file);
  void WriteHeader();
  void Configure();
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  std::future<Device> opening;
  double nextSearch = Infinity;  // real time for the next search for a lost device
  // Names of OpenAL objects.
  unsigned filter = 0;      // low-pass filter
  unsigned effectSlot = 0;  // contains the reverb
  unsigned reverb = 0;
  float burstSeconds = 0;
  std::ofstream file;
  double pendingSamples = 0;
  uint32_t writtenBytes = 0;
};

// A recording on the sound device.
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
    float gain = 1;
    float pitch = 1;
    float brightness = 1;
    bool isPositional = false;  // false: right at the listener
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
  bool IsDone() const;  // a clip that doesn't loop has ended
  void Set(const Settings& settings);
  int QueuedSamples();  // number of samples that were fed, but not yet played
  void Feed(std::span<const int16_t> samples);

 private:
  AudioOutput& output;
  unsigned source = 0;  // 0: the device has no free source
  std::vector<unsigned> freeBuffers;
  int queuedSamples = 0;  // samples in the queue
};

}  // namespace engine
