#include <imgui/imgui.h>
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "game/race/effects/GroupMaterialSetter.h"
#include "game/race/effects/ShadowProjectionManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/GpuResources.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackResources.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/tester/RaceTool.h"

using engine::Ref;

namespace KovraEngine {
namespace {

// Shows the track piece below the player, with the objects that can appear on it and its material.
class RoadTool : public RaceTool {
 public:
  const char* Title() const override { return "Road"; }
  void Leave() override { isGlass = false; }
  void Draw() override {
    GameEngine& race = *GameEngine::Instance();
    if (ImGui::Button("World's middle to the player")) race.MoveToPlayerOffset();
    if (ImGui::Button("Player to the world's middle")) MoveToPlayerZeroOffset(race);
    if (ImGui::Button("Everything onto the graphics card")) race.StartRoutine(Experimental_UploadGpuResources());
    if (const Ref<ShadowProjectionManager> shadows = ShadowProjectionManager::InstanceOrDefault()) {
      bool isOn = shadows->ProjectorsEnabled();
      if (ImGui::Checkbox("Soft shadows below cars", &isOn)) shadows->EnableProjectors(isOn);
    }
    bool byParts = !TrackResources::alwaysUseImmediateInitialization;
    if (ImGui::Checkbox("Things show up part by part", &byParts)) TrackResources::alwaysUseImmediateInitialization = !byParts;
    ImGui::Checkbox("See through everything", &isGlass);
    if (const Ref<TrackPiece> piece = Below(race)) DrawPiece(*piece);
  }
  void DrawAlways() override {
    const Ref<LevelController> level = GameEngine::Instance()->Level();
    if (!isGlass || !level || !level->trackManager) return;
    for (const Ref<TrackPiece>& piece : level->trackManager->ActiveTrackPieces())
      if (piece && !piece->object->Get<GroupMaterialSetter>()) Cover(*piece);
  }

 private:
  static void MoveToPlayerZeroOffset(GameEngine& race) {
    if (!GameEngine::PlayerCar()) return;
    GameEngine::PlayerCar()->RespawnAt(engine::Vector3Zero, {1, 0, 0, 0}, false);
    race.MoveToOffset(engine::Vector3Zero);
  }
  static Ref<TrackPiece> Below(GameEngine& race) {
    const bool hasTrack = race.Level() && race.Level()->trackManager && GameEngine::PlayerCar();
    return hasTrack ? race.Level()->trackManager->GetTrackPieceUnderObject(GameEngine::PlayerCar()->object) : nullptr;
  }
  static void DrawPiece(TrackPiece& piece) {
    ImGui::TextUnformatted(piece.object->name.c_str());
    if (const Ref<engine::SceneObject> road = piece.object->Child("track/road")) {
      const MaterialLookupScript drawn{road};
      const Ref<engine::Material> material = drawn.GetMaterial();
      ImGui::TextWrapped("%s, %s", material ? material->GetShader()->name.c_str() : "no material", drawn.GetHash().c_str());
    }
    if (!piece.resourceObjects) return;
    for (const SceneObjectAsset* asset : piece.resourceObjects->AllAssets()) {
      ImGui::PushID(asset);
      if (ImGui::SmallButton("Put there")) piece.resourceObjects->Load({asset});
      ImGui::SameLine();
      ImGui::TextUnformatted(asset->assetPath.c_str());
      ImGui::PopID();
    }
  }
  // Isn't undone; a new race has the original materials again.
  static void Cover(TrackPiece& piece) {
    static engine::Static<engine::Owned<engine::Material>> glass;
    if (!glass) glass = engine::Material::Create("Ghost");
    const Ref<GroupMaterialSetter> setter = piece.object->Add<GroupMaterialSetter>();
    setter->material = glass.get();
    setter->SetMaterials();
  }
  bool isGlass = false;
};
const RaceTool::Kind kind{[] { return RaceTool::Made(new RoadTool); }};

}  // namespace
}  // namespace KovraEngine
