#include "engine/core/Log.h"
#include "engine/physics/Collider.h"
#include "engine/storage/Files.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/Fields.h"
#include "tools/replays/KeptGhosts.h"
#include "tools/replays/ReplayCsvExport.h"
#include "tools/replays/ReplayPlayback.h"
#include "tools/tester/RaceTool.h"

using namespace KovraEngine::Replays;

namespace KovraEngine {
namespace {

// Exports the player's drive as a text or table, and lets any recording drive along in the race.
class ReplayTool : public RaceTool {
 public:
  const char* Title() const override { return "Recordings"; }
  void Leave() override {
    if (playback) playback->object->Destroy();
  }
  void Draw() override {
    const engine::Shared<Replay> drive = GameEngine::Instance()->CarManager()->GetPlayerReplay();
    ImGui::BeginDisabled(!drive);
    if (ImGui::Button("Copy this drive")) {
      text = drive->SerializeToBase64();
      ImGui::SetClipboardText(text.c_str());
    }
    ImGui::SameLine();
    if (ImGui::Button("As a table")) SaveTable(*drive);
    ImGui::EndDisabled();
    TextField("Recording", text, "paste one here");
    if (ImGui::Button("Drive along") && !text.empty()) Play();
    if (playback) DrawPlayback();
    savedReplays->Draw(drive, [this](engine::Shared<Replay> chosen) {
      text = chosen->SerializeToBase64();
      Play();
    });
  }

 private:
  void DrawPlayback() {
    ImGui::SameLine();
    if (ImGui::Button("Send away")) return Leave();
    ImGui::SliderFloat("Head Start", &playback->m_HeadStart, -10, 10, "%.1f s");
    ImGui::Checkbox("With the race's time", &playback->AutoPlay);
    if (playback->AutoPlay) return;
    float time = playback->PlaybackTime();
    if (ImGui::SliderFloat("Time", &time, 0, playback->ReplayData()->Duration(), "%.1f s")) playback->SetPlaybackTime(time);
  }
  static void SaveTable(const Replay& drive) {
    const std::string path =
        ReplayCsvExport::KeyframesToCsv(drive, ReplayCsvExport::All, engine::Files::DataFolder(), "replayexport.csv", ",");
    if (!path.empty()) engine::LogInfo("The drive is in " + path);
  }
  // Uses a copy of the player's car, without collisions.
  void Play() {
    Leave();
    const engine::Ref<Vehicles::Vehicle> car =
        Vehicles::VehicleBuilder::Build(GameEngine::PlayerCar()->customiseData, {.Purpose = DPurpose::ePurpose::opponent});
    if (!car) return;
    for (auto& collider : car->object->All<engine::Collider>(engine::Reach::Below, true)) collider->SetEnabled(false);
    playback = car->object->Add<ReplayPlayback>();
    (text.starts_with('{') ? playback->m_GhostJson : playback->m_ReplayBase64) = text;
    playback->m_VehicleTransform = car->object->Transform();
  }

  std::string text;
  engine::Owned<KeptGhosts> savedReplays{new KeptGhosts};
  engine::Ref<ReplayPlayback> playback;
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new ReplayTool); }};

}  // namespace
}  // namespace KovraEngine
