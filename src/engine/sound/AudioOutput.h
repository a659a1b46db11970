#pragma once
#include <AL/alc.h>
#include <fstream>
#include <future>
#include <span>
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

  static std::string wantedFile;  // argument of --sound
  bool IsSilent() const { return !context; }
  bool TakeCard();                       // to be called each frame; true once the device was opened
  bool IsLost() const;                   // the device was unplugged, or its service has ended
  float Burst() const { return burst; }  // s of sound that the device may take at once
  void SetListener(Vector3 position, Vector3 forward, Vector3 up);
  void SetMuted(bool muted);
  void SetReverb(float gain);    // 0 to 1
  void Advance(double seconds);  // writes that much sound into the file

 private:
  friend class AudioVoice;
  using Card = std::pair<ALCdevice*, ALCcontext*>;  // null: there is no device
  static Card OpenCard();
  void OpenFile(const std::string& file);
  void WriteHeader();
  void Begin();
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  std::future<Card> opening;
  double nextLook = Infinity;  // real time for the next search for a lost device
  unsigned filter = 0, room = 0, reverb = 0;
  float burst = 0;
  std::ofstream file;
  double due = 0;        // samples that still have to be written
  uint32_t written = 0;  // bytes of samples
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
  struct Hearing {
    float gain = 1, pitch = 1, brightness = 1;
    bool isPlaced = false;  // false: right at the listener
    bool hasRoom = false;   // has reverb
    Vector3 position{0};
    float near = 1;  // m within which it has its full volume
  };
  AudioVoice(AudioOutput& output, const AudioClip* clip, float from = 0);  // clip: null if samples are fed; from: s
  ~AudioVoice();
  AudioVoice(const AudioVoice&) = delete;
  AudioVoice& operator=(const AudioVoice&) = delete;

  void Start();  // also resumes after a pause; no-op if it plays or has ended
  void Pause();
  bool IsDone() const;  // a clip that doesn't loop has ended
  void Set(const Hearing& heard);
  int SamplesAhead();  // number of samples that were fed, but not yet played
  void Feed(std::span<const int16_t> samples);

 private:
  AudioOutput& output;
  unsigned source = 0;          // 0: the device has no free source
  std::vector<unsigned> spare;  // free buffers
  int fed = 0;                  // samples in the queue
};

}  // namespace engine
