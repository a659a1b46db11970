#pragma once
#include <atomic>
#include "engine/render/Camera.h"
#include "engine/sound/AudioHost.h"
#include "tests/DeviceRecording.h"

// Sound events with simple tones, whose volume and pitch can be measured. A word in an event's name determines its sound; see
// TestSounds.cpp.
extern const engine::AudioDesign testDesign;
inline constexpr float lightContact = .1f / 1.1f;  // volume of a light contact of "test/ground", as a share of that of a hard one
extern std::atomic<int> firstSongCreations;        // how often the first song of "test/album" was created

// Plays the test sounds, with a listener at the origin and a car that can make sounds. The output is recorded.
struct AudioTest : testing::Test, DeviceRecording {
  engine::Ref<engine::SceneObject> listener = engine::SceneObject::Create("Camera");
  engine::Ref<engine::SceneObject> car = engine::SceneObject::Create("car");
  engine::Ref<engine::AudioHost> host;

  explicit AudioTest(bool hasDevice = true) {
    if (!hasDevice) engine::AudioOutput::outputFile = "";  // nothing is recorded
    listener->tag = "MainCamera";
    listener->Add<engine::Camera>();
    engine::Owned<engine::SceneObject> original = engine::SceneObject::CreateTemplate("Audio");
    original->Add<engine::AudioHost>()->design = &testDesign;
    engine::SceneObject::Create("Engines", original.get())->Add<engine::AudioGroup>();
    host = original->Copy()->Get<engine::AudioHost>();
  }

  engine::AudioMixer& Mixer() const { return *host->FindPart<engine::AudioGroup>("Engines")->mixer; }
  void MixAs(const std::string& snapshot, float seconds = 0) { Mixer().TransitionTo(*Mixer().FindSnapshot(snapshot), seconds); }

  // Returns the volume of the left channel, 0 to 1, measured over a tenth of a second.
  float Volume() { return MeasureLoudness().x; }
};
