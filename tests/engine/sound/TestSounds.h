#pragma once
#include <atomic>
#include <functional>
#include <span>
#include <vector>
#include "engine/render/Camera.h"
#include "engine/sound/AudioHost.h"
#include "tests/DeviceRecording.h"

// Sound events with simple tones, so that tests can measure volume and pitch.
extern const engine::AudioDesign testDesign;
inline constexpr float lightImpact = .1f;    // volume of a light "test/crash" or "test/ground", as a share of that of a hard one
extern std::atomic<int> firstSongCreations;  // how often the first song of "test/album" was created

int CountWaves(std::span<const int16_t> samples);

enum class SoundDevice { Recorded, Missing };

// Plays the test sounds, with a listener at the origin and a car that can make sounds. The output is recorded.
struct AudioTest : testing::Test, DeviceRecording {
  engine::Ref<engine::SceneObject> listener = engine::SceneObject::Create("Camera");
  engine::Ref<engine::SceneObject> car = engine::SceneObject::Create("car");
  engine::Ref<engine::AudioHost> host;

  explicit AudioTest(SoundDevice device = SoundDevice::Recorded);

  engine::AudioMixer& Mixer() const { return *host->FindPart<engine::AudioGroup>("Engines")->mixer; }
  void MixAs(const std::string& snapshot, float seconds = 0) { Mixer().TransitionTo(*Mixer().FindSnapshot(snapshot), seconds); }

  // Returns the volume of the left channel, 0 to 1, measured over a tenth of a second.
  float Volume() { return MeasureLoudness().x; }
  // Returns the samples of the left channel that are recorded while this function runs frames.
  std::vector<int16_t> RecordLeft(const std::function<void()>& runFrames) const;
};

struct SilentAudioTest : AudioTest {
  SilentAudioTest() : AudioTest(SoundDevice::Missing) {}
};
