#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/storage/Files.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/Fields.h"
#include "tools/replays/ReplayCsvExport.h"
#include "tools/replays/ReplayPlayback.h"
#include "tools/replays/SavedReplays.h"
#include "tools/tester/RaceTool.h"

namespace KovraEngine {
namespace {

using namespace Replays;

// Exports the player's drive as a text or table, and lets any recording drive along in the race.
class ReplayTool : public RaceTool {
 public:
  const char* Title() const override { return "Recordings"; }
  void Reset() override { RemoveCar(); }
  void Draw() override {
    const engine::Shared<Replay> playerReplay = GameEngine::Instance()->CarManager()->GetPlayerReplay();
    ImGui::BeginDisabled(!playerReplay);
    DrawExport(playerReplay);
    ImGui::EndDisabled();

    TextField("Recording", recording, "paste a recording here");
    if (ImGui::Button("Play") && !recording.empty()) Play();
    if (playback) DrawPlayback();

    // Lists the saved recordings, and plays the one that is selected.
    savedReplays->Draw(playerReplay, [this](engine::Shared<Replay> selected) {
      recording = selected->SerializeToBase64();
      Play();
    });
  }

 private:
  void DrawExport(const engine::Shared<Replay>& replay) {
    if (ImGui::Button("Copy as text")) {
      recording = replay->SerializeToBase64();  // also fills the field below, so that "Play" repeats the drive
      ImGui::SetClipboardText(recording.c_str());
    }
    ImGui::SameLine();
    if (ImGui::Button("Save as CSV")) SaveTable(*replay);
  }
  static void SaveTable(const Replay& replay) {
    const std::string path =
        ReplayCsvExport::KeyframesToCsv(replay, ReplayCsvExport::All, engine::Files::DataFolder(), "replayexport.csv", ",");
    if (!path.empty()) engine::LogInfo("The recording is saved as " + path);
  }

  void DrawPlayback() {
    ImGui::SameLine();  // beside "Play"
    if (ImGui::Button("Remove")) return RemoveCar();
    ImGui::SliderFloat("Head Start", &playback->m_HeadStart, -10, 10, "%.1f s");
    ImGui::Checkbox("Follow the race's clock", &playback->AutoPlay);
    if (playback->AutoPlay) return;
    float time = playback->PlaybackTime();
    if (ImGui::SliderFloat("Time", &time, 0, playback->ReplayData()->Duration(), "%.1f s")) playback->SetPlaybackTime(time);
  }

  void RemoveCar() {
    if (playback) playback->object->Destroy();
  }
  // Lets a copy of the player's car drive as recorded, without collisions.
  void Play() {
    RemoveCar();
    const engine::Ref<Vehicles::Vehicle> car =
        Vehicles::VehicleBuilder::Build(GameEngine::PlayerCar()->customiseData, {.Purpose = DPurpose::ePurpose::opponent});
    if (!car) return;
    for (auto& collider : car->object->All<engine::Collider>(engine::Scope::Descendants, engine::Inactive::Include))
      collider->SetEnabled(false);

    playback = car->object->Add<ReplayPlayback>();
    const bool isJson = recording.starts_with('{');  // two formats: see ReplayPlayback
    if (isJson) playback->m_GhostJson = recording;
    else playback->m_ReplayBase64 = recording;
    playback->m_VehicleTransform = car->object->Transform();
  }

  std::string recording;                                       // the text in the field
  engine::Owned<SavedReplays> savedReplays{new SavedReplays};  // an object of its own, since callbacks refer to it
  engine::Ref<ReplayPlayback> playback;                        // part of the car that drives as recorded; null without one
};
const RaceTool::Registration registration = RaceTool::Register<ReplayTool>();

}  // namespace
}  // namespace KovraEngine
