#pragma once
#include <AL/alc.h>
#include <cstdint>
#include <future>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include "engine/core/Maths.h"
#include "engine/sound/WavFile.h"

namespace engine {

// The target of all sounds: the sound device, a file (--sound FILE.wav, which works without a device), or nothing. If it is
// nothing, no recordings are created, and nothing is played. The device is opened and closed in another thread, since the system's
// sound service may take long to answer, or never do so.
class AudioOutput {
 public:
  static std::string outputFile;  // set by the option --sound; "": no file
  AudioOutput();                  // opens outputFile if it is set; otherwise the device, unless the game runs without a window
  ~AudioOutput();
  AudioOutput(const AudioOutput&) = delete;
  AudioOutput& operator=(const AudioOutput&) = delete;

  // ---- the device
  bool IsSilent() const { return !context; }           // also true while the device is being opened
  bool PollDevice();                                   // call this each frame; returns true once the device was opened
  bool IsLost() const;                                 // the device was unplugged, or its service has ended
  float BurstSeconds() const { return burstSeconds; }  // length of the sound that the device may take at once, in s

  // ---- each frame
  void SetListener(Vector3 position, Vector3 forward, Vector3 up);
  void SetMuted(bool muted);
  void SetReverb(float gain);   // 0 to 1
  void Record(double seconds);  // writes the next seconds of sound to outputFile, if it is set

  // ---- for AudioVoice: numbers of OpenAL's objects; 0 if the device has no effects
  unsigned LowPassFilter() const { return lowPassFilter; }
  unsigned ReverbSlot() const { return reverbSlot; }

 private:
  using Device = std::pair<ALCdevice*, ALCcontext*>;  // null: there is no device
  static Device OpenDevice();
  void StartRecording();
  void SetUpContext();  // sets the volume, and creates filter and reverb

  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  std::future<Device> opening;       // the device that is being opened, if any
  std::optional<double> nextSearch;  // real time at which to look for a device again after a loss
  float burstSeconds = 0;

  unsigned lowPassFilter = 0;
  unsigned reverb = 0;
  unsigned reverbSlot = 0;  // contains the reverb

  std::unique_ptr<WavFile> file;
  double pendingSamples = 0;  // samples that are due, but not written yet; a fraction remains after each frame
};

}  // namespace engine
