#include "engine/sound/WavFile.h"
#include <cerrno>
#include <cstddef>
#include <cstring>
#include <stdexcept>
#include "engine/sound/Sound.h"

namespace engine {

namespace {
struct WavHeader {
  char riff[4]{'R', 'I', 'F', 'F'};
  uint32_t sizeOfRest;  // of the file after this field, in bytes
  char wave[4]{'W', 'A', 'V', 'E'};

  char format[4]{'f', 'm', 't', ' '};
  uint32_t formatSize = 16;  // of the following six fields, in bytes
  uint16_t encoding = 1;     // whole numbers
  uint16_t channels = 2;
  uint32_t samplesPerSecond = Recording::rate;
  uint32_t bytesPerSecond = Recording::rate * 2 * sizeof(int16_t);
  uint16_t bytesPerSample = 2 * sizeof(int16_t);  // of both channels
  uint16_t bitsPerChannel = 16;

  char data[4]{'d', 'a', 't', 'a'};
  uint32_t dataSize;  // of the samples, which follow, in bytes
};
static_assert(sizeof(WavHeader) == 44, "the fields of a WAV file follow each other without gaps");
}  // namespace

WavFile::WavFile(const std::string& path) : file(path, std::ios::binary) {
  if (!file) throw std::runtime_error("can't write " + path + ": " + std::strerror(errno));
  WriteHeader();
}

void WavFile::WriteHeader() {
  constexpr uint32_t restOfHeader = sizeof(WavHeader) - offsetof(WavHeader, wave);
  const WavHeader header{.sizeOfRest = restOfHeader + sampleBytes, .dataSize = sampleBytes};
  file.seekp(0);
  file.write(reinterpret_cast<const char*>(&header), sizeof header);
}

void WavFile::Append(std::span<const int16_t> samples) {
  file.write(reinterpret_cast<const char*>(samples.data()), std::streamsize(samples.size_bytes()));
  sampleBytes += uint32_t(samples.size_bytes());
}

}  // namespace engine
