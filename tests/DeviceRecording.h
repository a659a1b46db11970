#pragma once
#include <cmath>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <string>
#include <vector>
#include "engine/sound/AudioOutput.h"
#include "engine/storage/Files.h"
#include "tests/World.h"

// Records in a file what the sound device plays. Create it before the device, which AudioHost opens.
class DeviceRecording {
 public:
  explicit DeviceRecording(bool isOn = true) {
    if (isOn) engine::AudioOutput::outputFile = path;
  }
  DeviceRecording(const DeviceRecording&) = delete;
  ~DeviceRecording() { engine::AudioOutput::outputFile = ""; }

  // Returns the loudness of the left and the right channel, 0 to 1, measured over a tenth of a second.
  engine::Vector2 MeasureLoudness() {
    world::Play(.2);
    const size_t start = Samples().size();
    world::Play(.1);
    const std::vector<int16_t> samples = Samples();
    engine::Vector2 sum(0);
    for (size_t i = start; i + 1 < samples.size(); i += 2) sum += engine::Vector2(std::abs(samples[i]), std::abs(samples[i + 1]));
    return sum / (float(samples.size() - start) / 2 * 32767);
  }
  bool IsSilent() { return engine::Magnitude(MeasureLoudness()) < .0001f; }  // the device adds a little noise
  std::vector<int16_t> Samples() const {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> bytes(std::istreambuf_iterator<char>(file), {});
    // 44: size of the header of a WAV file.
    std::vector<int16_t> samples(bytes.size() > 44 ? (bytes.size() - 44) / 2 : 0);
    if (!samples.empty()) std::memcpy(samples.data(), bytes.data() + 44, samples.size() * 2);
    return samples;
  }

 private:
  const std::string path = engine::Files::DataFolder() + "/heard.wav";
};
