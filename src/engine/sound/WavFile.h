#pragma once
#include <cstdint>
#include <fstream>
#include <span>
#include <string>

namespace engine {

// Writes a recording into a WAV file, with two channels and Recording::rate samples per second.
class WavFile {
 public:
  explicit WavFile(const std::string& path);  // throws if the file can't be written
  ~WavFile() { WriteHeader(); }               // the header contains the length, which is only known at the end
  WavFile(const WavFile&) = delete;
  WavFile& operator=(const WavFile&) = delete;
  void Append(std::span<const int16_t> samples);  // left and right alternate

 private:
  void WriteHeader();
  std::ofstream file;
  uint32_t sampleBytes = 0;  // size of the samples so far
};

}  // namespace engine
