#pragma once
#include <AL/alc.h>
#include <cstdint>
#include <fstream>
#include <future>
#include <string>
#include <utility>
#include "engine/core/Maths.h"

namespace engine {

// The target of all sounds: the sound device, a file (--sound FILE.wav, which works without a device), or nothing. If it is
// nothing, no recordings are created, and nothing is played. The device is opened and closed in another thread, since the system's
// sound service may take long to answer, or never do so.
class AudioOutput {
 public:
  explicit AudioOutput(const std::string& path = "");  // "": the sound device, unless the game runs without a window
  ~AudioOutput();
  AudioOutput(const AudioOutput&) = delete;
  AudioOutput& operator=(const AudioOutput&) = delete;

  static std::string outputFile;                       // set by the option --sound; "": no file
  bool IsSilent() const { return !context; }           // also true while the device is being opened
  bool PollDevice();                                   // call this each frame; returns true once the device was opened
  bool IsLost() const;                                 // the device was unplugged, or its service has ended
  float BurstSeconds() const { return burstSeconds; }  // length of the sound that the device may take at once, in s
  void SetListener(Vector3 position, Vector3 forward, Vector3 up);
  void SetMuted(bool muted);
  void SetReverb(float gain);    // 0 to 1
  void Advance(double seconds);  // writes that much sound into the file

 private:
  friend class AudioVoice;
  using Device = std::pair<ALCdevice*, ALCcontext*>;  // null: there is no device
  static Device OpenDevice();
  void OpenFile(const std::string& path);
  void WriteHeader();
  void Configure();  // creates the filter and the reverb
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  std::future<Device> opening;
  double nextSearch = Infinity;  // real time at which to look for a device again after a loss; Infinity: not planned
  // Numbers that identify OpenAL objects; 0: there is none.
  unsigned filter = 0;      // low-pass filter
  unsigned effectSlot = 0;  // contains the reverb
  unsigned reverb = 0;
  float burstSeconds = 0;
  std::ofstream file;
  double pendingSamples = 0;  // samples that are due, but not written yet; a fraction remains after each frame
  uint32_t writtenBytes = 0;
};

}  // namespace engine
