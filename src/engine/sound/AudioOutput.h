#pragma once
#include <AL/alc.h>
#include <fstream>
#include <future>
#include <span>
#include "engine/core/Maths.h"
#include "engine/sound/Sound.h"

namespace engine {

// Where sound goes: to the sound card, into a file that was asked for (--sound FILE.wav, also without a sound device), or
// nowhere, which costs nothing: then there are no voices, and nobody makes recordings.
// The card is opened and closed beside the game, since its service may take long or not answer at all.
class AudioOutput {
 public:
  explicit AudioOutput(const std::string& file = "");  // "": the card, if there is one and somebody may listen
  ~AudioOutput();
  AudioOutput(const AudioOutput&) = delete;
  AudioOutput& operator=(const AudioOutput&) = delete;

  static std::string wantedFile;  // what --sound names
  bool IsSilent() const { return !context; }
  bool TakeCard();                       // asked each frame: true when the card has come
  bool IsLost() const;                   // the device was unplugged, or its service ended: nothing comes of it any more
  float Burst() const { return burst; }  // s of sound that the device may take at once
  void SetListener(Vector3 position, Vector3 forward, Vector3 up);
  void SetMuted(bool muted);
  void SetReverb(float gain);    // 0 to 1
  void Advance(double seconds);  // as much more goes into the file

 private:
  friend class AudioVoice;
  using Card = std::pair<ALCdevice*, ALCcontext*>;  // none: there is no card
  static Card OpenCard();
  void OpenFile(const std::string& file);
  void WriteHeader();
  void Begin();
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  std::future<Card> opening;
  double nextLook = Infinity;  // for a card that was lost; real time
  unsigned filter = 0, room = 0, reverb = 0;
  float burst = 0;
  std::ofstream file;
  double due = 0;        // samples that the file lacks
  uint32_t written = 0;  // bytes of samples
};

// A recording that the device holds.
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

// One source of sound: of a clip, or of samples that are fed to it.
class AudioVoice {
 public:
  struct Hearing {
    float gain = 1, pitch = 1, brightness = 1;
    bool isPlaced = false;  // else it is right at the listener
    bool hasRoom = false;   // the room answers it
    Vector3 position{0};
    float near = 1;  // m within which it is as loud as it gets
  };
  AudioVoice(AudioOutput& output, const AudioClip* clip, float from = 0);  // none: it is fed; s
  ~AudioVoice();
  AudioVoice(const AudioVoice&) = delete;
  AudioVoice& operator=(const AudioVoice&) = delete;

  void Start();  // or goes on after a pause; else nothing
  void Pause();
  bool IsDone() const;  // a clip that doesn't loop has ended
  void Set(const Hearing& heard);
  int SamplesAhead();  // fed, and not yet heard
  void Feed(std::span<const int16_t> samples);

 private:
  AudioOutput& output;
  unsigned source = 0;          // 0: the device has no more
  std::vector<unsigned> spare;  // buffers to feed with
  int fed = 0;                  // samples in the queue
};

}  // namespace engine
