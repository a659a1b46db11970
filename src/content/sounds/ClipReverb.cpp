#include <array>
#include <cmath>
#include "content/sounds/Clip.h"
#include "engine/core/Maths.h"

namespace content::sounds {

namespace {

// A room (a feedback delay network): eight delay lines of different lengths. Each feeds all others, so that the echoes get ever
// denser.
class ReverbRoom {
 public:
  explicit ReverbRoom(const RoomSettings& room) : dampingCoefficient(1 - std::exp(-2 * engine::Pi * room.damping / sampleRate)) {
    // In samples. These are prime numbers, so that the lines' echoes hardly ever coincide.
    constexpr std::array<size_t, lineCount> lengths{1103, 1327, 1559, 1801, 2063, 2371, 2693, 3041};
    for (size_t i = 0; i < lineCount; ++i) {
      lines[i].samples.resize(lengths[i]);
      lines[i].feedback = std::pow(0.001f, lengths[i] / (room.seconds * sampleRate));
    }
  }

  // Takes in the next sample of a sound, and returns that of its echo.
  StereoSample Next(StereoSample input) {
    std::array<float, lineCount> outputs;
    float sum = 0;
    for (size_t i = 0; i < lineCount; ++i) {
      outputs[i] = lines[i].Output(dampingCoefficient);
      sum += outputs[i];
    }
    // Each line gets its own output, less twice the average of all outputs. This keeps the energy (a Householder matrix).
    const float reflection = sum * (2.0f / lineCount);
    for (size_t i = 0; i < lineCount; ++i) {
      const bool takesRight = i % 2 == 1;
      lines[i].Write(outputs[i] - reflection + (takesRight ? input.right : input.left) * 0.5f);
    }
    // The alternating signs cancel the lowest frequencies, which would boom: they are alike in all lines.
    return {outputs[0] - outputs[2] + outputs[4] - outputs[6], outputs[1] - outputs[3] + outputs[5] - outputs[7]};
  }

 private:
  static constexpr size_t lineCount = 8;

  struct DelayLine {
    Buffer samples;
    size_t index = 0;    // of the oldest sample, which is replaced next
    float feedback = 0;  // gain of each round
    float damped = 0;    // state of the low-pass filter

    float Output(float dampingCoefficient) {
      damped += (samples[index] - damped) * dampingCoefficient;
      return damped * feedback;
    }
    void Write(float sample) {
      samples[index] = sample;
      AdvanceInRing(index, samples.size());
    }
  };

  const float dampingCoefficient;
  std::array<DelayLine, lineCount> lines;
};

}  // namespace

void AddReverb(Clip& clip, const RoomSettings& room) {
  constexpr float audiblePart = 0.8f;  // share of the time, after which the echo has faded by 48 of 60 dB
  clip.ExtendTo(clip.left.size() + size_t(room.seconds * audiblePart * sampleRate));
  ReverbRoom reverb(room);
  ProcessSamples(clip, size_t(room.seconds * sampleRate), [&](StereoSample sample) {
    const StereoSample echo = reverb.Next(sample);
    return StereoSample{sample.left + room.wet * echo.left, sample.right + room.wet * echo.right};
  });
}

}  // namespace content::sounds
