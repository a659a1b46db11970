// All sounds of the game, by name: ./play --demo sounds
#include "app/demos/Demo.h"
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/sound/AudioMixer.h"
#include "game/audio/AudioManager.h"
#include "tools/Fields.h"
#include "tools/tester/SearchUtil.h"

using namespace engine;
using KovraAudio::AudioManager, KovraEngine::SearchUtil;

namespace {

// A window with a button for each sound, and sliders for the parameters of those that are playing.
class AudioTestScene : public DeveloperPanel {
 public:
  void AtFirstFrame() override { AudioManager::Initialize(); }
  void EachFrame() override {
    if (ImGui::GetIO().WantTextInput) return;  // the player is typing in the search field, so keys aren't shortcuts
    if (Input::IsReleased(Key::Q)) AudioManager::Play("trackEvent/Explosion", object);
    else if (Input::IsReleased(Key::W)) PlayBrakes();
  }
  void Draw() override {
    BeginToolWindow("Sounds");
    ImGui::TextUnformatted("Q: explosion    W: brakes");
    TextField("Search", search);
    ImGui::BeginChild("events", ImVec2(ImGui::GetFontSize() * 26, ImGui::GetFontSize() * 24));
    if (const Ref<AudioHost> host = AudioHost::Find())  // null before the first frame
      for (const AudioEvent& event : host->design->events)
        if (SearchUtil::StringContains(event.name, search)) DrawEvent(event);
    ImGui::EndChild();
    ImGui::End();
  }

 private:
  void PlayBrakes() {
    const std::string event = "surfaces/brake";
    AudioManager::Switch(event, "Tarmac", object);
    AudioManager::Play(event, object);
    AudioManager::SetParameter(event, "Speed", 1, object);
    AudioManager::SetParameter(event, "SlipAngle", .5f, object);
  }

  void DrawEvent(const AudioEvent& event) {
    ImGui::PushID(event.name.c_str());
    const bool isPlaying = AudioManager::IsPlaying(event.name, object);
    if (ImGui::SmallButton(isPlaying ? "Stop" : "Play")) {
      if (isPlaying) AudioManager::Stop(event.name, object);
      else AudioManager::Play(event.name, object);
    }
    ImGui::SameLine();
    ImGui::Text("%s%s", event.name.c_str(), event.loops ? "  (loop)" : "");
    if (isPlaying) DrawSliders(event);
    ImGui::PopID();
  }
  void DrawSliders(const AudioEvent& event) {
    for (const AudioEvent::Control& control : event.controls) {
      float& value = sliderValues[{event.name, control.parameter}];
      if (ImGui::SliderFloat(control.parameter.c_str(), &value, 0, 1))
        AudioManager::SetParameter(event.name, control.parameter, value, object);
    }
  }

  std::string search;
  std::map<std::pair<std::string, std::string>, float> sliderValues;  // by event and parameter; 0 before the first change
};

PictureAfter Begin(const std::string&) {
  SceneObject::Create("tester")->Add<AudioTestScene>();
  return PictureAfter{1};
}

const Demo demo("sounds", "every sound, with its parameters", &Begin);

}  // namespace
