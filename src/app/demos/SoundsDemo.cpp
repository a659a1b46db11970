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

// A window with a button for each sound, and sliders for its parameters. Q plays an explosion, and W the brakes, with the
// parameters that they need.
class AudioTestScene : public DeveloperPanel {
 public:
  void AtFirstFrame() override { AudioManager::Initialize(); }
  void EachFrame() override {
    if (ImGui::GetIO().WantTextInput) return;
    if (Input::IsReleased(Key::Q)) AudioManager::Play("trackEvent/Explosion", object);
    else if (Input::IsReleased(Key::W)) {
      AudioManager::Switch("surfaces/brake", "Tarmac", object);
      AudioManager::Play("surfaces/brake", object);
      AudioManager::SetParameter("surfaces/brake", "Speed", 1, object);
      AudioManager::SetParameter("surfaces/brake", "SlipAngle", .5f, object);
    }
  }
  void Draw() override {
    BeginToolWindow("Sounds");
    ImGui::TextUnformatted("Q: explosion    W: brakes");
    TextField("Search", search);
    ImGui::BeginChild("events", ImVec2(ImGui::GetFontSize() * 26, ImGui::GetFontSize() * 24));
    if (const Ref<AudioHost> host = AudioHost::Find())
      for (const AudioEvent& event : host->design->events)
        if (search.empty() || SearchUtil::StringContains(event.name, search)) DrawEvent(event);
    ImGui::EndChild();
    ImGui::End();
  }

 private:
  void DrawEvent(const AudioEvent& event) {
    ImGui::PushID(event.name.c_str());
    const bool isPlaying = AudioManager::IsPlaying(event.name, object);
    if (ImGui::SmallButton(isPlaying ? "Stop" : "Play")) {
      if (isPlaying) AudioManager::Stop(event.name, object);
      else AudioManager::Play(event.name, object);
    }
    ImGui::SameLine();
    ImGui::Text("%s%s", event.name.c_str(), event.loops ? "  (loop)" : "");
    if (isPlaying)
      for (const AudioEvent::Control& control : event.controls) {
        float& value = values[event.name + control.parameter];
        if (ImGui::SliderFloat(control.parameter.c_str(), &value, 0, 1))
          AudioManager::SetParameter(event.name, control.parameter, value, object);
      }
    ImGui::PopID();
  }
  std::string search;
  std::map<std::string, float> values;  // values that the sliders have set, by event and parameter; 0 before the first change
};

}  // namespace

static const Demo sounds("sounds", "every sound, with its parameters", [](const std::string&) {
  SceneObject::Create("tester")->Add<AudioTestScene>();
  return PictureAfter{1};
});
