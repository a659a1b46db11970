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

// Records the output of the sound device in a file. Create it before the device, which AudioHost opens.
class DeviceRecording {
 public:
  DeviceRecording() { engine::AudioOutput::outputFile = path; }
  DeviceRecording(const DeviceRecording&) = delete;
  ~DeviceRecording() { engine::AudioOutput::outputFile = ""; }

  // Returns the loudness of the left and the right channel, 0 to 1, measured over a tenth of a second.
  engine::Vector2 MeasureLoudness() {
    constexpr double latency = .2;  // s until earlier sounds have left the device
    constexpr float loudestSample = 32767;
    world::Play(latency);
    const size_t start = Samples().size();
    world::Play(.1);
    const std::vector<int16_t> samples = Samples();
    EXPECT_GT(samples.size(), start) << "the device plays nothing";
    if (samples.size() <= start) return engine::Vector2(0);

    engine::Vector2 sum(0);
    for (size_t left = start; left + 1 < samples.size(); left += 2) {
      const size_t right = left + 1;
      sum += engine::Vector2(std::abs(samples[left]), std::abs(samples[right]));
    }
    const float samplesPerChannel = float(samples.size() - start) / 2;
    return sum / (samplesPerChannel * loudestSample);
  }

  bool IsSilent() {
    constexpr float noise = .0001f;  // added by the device
    return engine::Magnitude(MeasureLoudness()) < noise;
  }

  // Returns everything that was recorded: samples of the left and the right channel in turn.
  std::vector<int16_t> Samples() const {
    constexpr size_t headerSize = 44;  // bytes before the samples in a WAV file
    std::ifstream file(path, std::ios::binary);
    std::vector<char> bytes(std::istreambuf_iterator<char>(file), {});
    if (bytes.size() <= headerSize) return {};
    std::vector<int16_t> samples((bytes.size() - headerSize) / sizeof(int16_t));
    std::memcpy(samples.data(), bytes.data() + headerSize, samples.size() * sizeof(int16_t));
    return samples;
  }

 private:
  const std::string path = engine::Files::DataFolder() + "/heard.wav";
};
