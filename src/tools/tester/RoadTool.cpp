#include <imgui/imgui.h>
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "game/race/effects/GroupMaterialSetter.h"
#include "game/race/effects/MaterialLookupScript.h"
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
  void Reset() override { isTransparent = false; }
  void Draw() override {
    GameEngine& race = *GameEngine::Instance();
    ImGui::Separator();
    // Far from the origin, positions get inexact, so races move the world from time to time.
    if (ImGui::Button("Move the world's origin to the player")) race.MoveToPlayerOffset();
    if (ImGui::Button("Move the player to the world's origin")) MoveToPlayerZeroOffset(race);
    ImGui::Separator();
    // Uploading everything at once, and loading objects gradually or not, shows what causes slow frames.
    if (ImGui::Button("Upload everything to the graphics card")) race.StartRoutine(Experimental_UploadGpuResources());
    bool isGradual = !TrackResources::alwaysUseImmediateInitialization;
    if (ImGui::Checkbox("Load track objects gradually", &isGradual)) TrackResources::alwaysUseImmediateInitialization = !isGradual;
    ImGui::Separator();
    if (const Ref<ShadowProjectionManager> shadows = ShadowProjectionManager::InstanceOrDefault()) {
      bool isOn = shadows->ProjectorsEnabled();
      if (ImGui::Checkbox("Soft shadows below cars", &isOn)) shadows->EnableProjectors(isOn);
    }
    ImGui::BeginDisabled(isTransparent);  // can't be undone; a new race has the original materials again
    ImGui::Checkbox("Make the track transparent", &isTransparent);
    ImGui::EndDisabled();
    ImGui::Separator();
    if (const Ref<TrackPiece> piece = PieceBelowPlayer(race)) DrawPiece(*piece);
  }
  void DrawAlways() override {
    const Ref<LevelController> level = GameEngine::Instance()->Level();
    if (!isTransparent || !level || !level->trackManager) return;
    for (const Ref<TrackPiece>& piece : level->trackManager->ActiveTrackPieces())
      if (piece && !piece->object->Get<GroupMaterialSetter>()) MakeTransparent(*piece);
  }

 private:
  static void MoveToPlayerZeroOffset(GameEngine& race) {
    if (!GameEngine::PlayerCar()) return;
    constexpr engine::Quaternion noRotation{1, 0, 0, 0};
    GameEngine::PlayerCar()->RespawnAt(engine::Vector3Zero, noRotation);
    race.MoveToOffset(engine::Vector3Zero);
  }
  static Ref<TrackPiece> PieceBelowPlayer(GameEngine& race) {
    const bool hasTrack = race.Level() && race.Level()->trackManager && GameEngine::PlayerCar();
    return hasTrack ? race.Level()->trackManager->GetTrackPieceUnderObject(GameEngine::PlayerCar()->object) : nullptr;
  }
  static void DrawPiece(TrackPiece& piece) {
    ImGui::TextUnformatted(piece.object->name.c_str());
    if (const Ref<engine::SceneObject> road = piece.object->Child("track/road")) {
      // The hash identifies the material, as in MaterialLookupScript.
      const MaterialLookupScript lookup{road};
      const Ref<engine::Material> material = lookup.GetMaterial();
      ImGui::TextWrapped("%s, %s", material ? material->GetShader()->name.c_str() : "no material", lookup.GetHash().c_str());
    }
    if (!piece.resourceObjects) return;
    for (const SceneObjectAsset* asset : piece.resourceObjects->AllAssets()) {
      ImGui::PushID(asset);
      if (ImGui::SmallButton("Add")) piece.resourceObjects->Load({asset});
      ImGui::SameLine();
      ImGui::TextUnformatted(asset->assetPath.c_str());
      ImGui::PopID();
    }
  }
  static void MakeTransparent(TrackPiece& piece) {
    static engine::Static<engine::Owned<engine::Material>> transparentMaterial;
    if (!transparentMaterial) transparentMaterial = engine::Material::Create("Ghost");
    const Ref<GroupMaterialSetter> setter = piece.object->Add<GroupMaterialSetter>();
    setter->material = transparentMaterial.get();
    setter->SetMaterials();
  }
  bool isTransparent = false;
};
const RaceTool::Registration registration = RaceTool::Register<RoadTool>();

}  // namespace
}  // namespace KovraEngine
