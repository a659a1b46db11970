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

// Shows the track piece below the player, with the objects that can appear on it and its material. Also moves the world's origin,
// and changes how the road is loaded and drawn.
class RoadTool : public RaceTool {
 public:
  const char* Title() const override { return "Road"; }
  void Reset() override { isTransparent = false; }
  void Draw() override {
    GameEngine& race = *GameEngine::Instance();
    DrawOrigin(race);
    ImGui::Separator();
    DrawLoading(race);
    ImGui::Separator();
    DrawLooks();
    ImGui::Separator();
    if (const Ref<TrackPiece> piece = PieceBelowPlayer(race)) DrawPiece(*piece);
  }
  void EachFrame() override {
    const Ref<LevelController> level = GameEngine::Instance()->Level();
    if (!isTransparent || !level || !level->trackManager) return;
    for (const Ref<TrackPiece>& piece : level->trackManager->ActiveTrackPieces())
      if (piece && !piece->object->Get<GroupMaterialSetter>()) MakeTransparent(*piece);
  }

 private:
  // ---- the world's origin. Positions get less exact with the distance from it, which shows on very long roads.
  static void DrawOrigin(GameEngine& race) {
    if (ImGui::Button("Move the world's origin to the player")) race.MoveToPlayerOffset();
    if (ImGui::Button("Move the player to the world's origin")) MoveToPlayerZeroOffset();
  }
  static void MoveToPlayerZeroOffset() {
    constexpr engine::Quaternion noRotation{1, 0, 0, 0};
    if (GameEngine::PlayerCar()) GameEngine::PlayerCar()->RespawnAt(engine::Vector3Zero, noRotation);
  }

  // ---- loading. These options help to find what causes slow frames.
  static void DrawLoading(GameEngine& race) {
    if (ImGui::Button("Upload everything to the graphics card")) race.StartRoutine(Experimental_UploadGpuResources());
    bool isGradual = !TrackResources::alwaysUseImmediateInitialization;
    if (ImGui::Checkbox("Load track objects gradually", &isGradual)) TrackResources::alwaysUseImmediateInitialization = !isGradual;
  }

  // ---- looks
  void DrawLooks() {
    if (const Ref<ShadowProjectionManager> shadows = ShadowProjectionManager::InstanceOrDefault()) {
      bool isOn = shadows->ProjectorsEnabled();
      if (ImGui::Checkbox("Soft shadows below cars", &isOn)) shadows->EnableProjectors(isOn);
    }
    ImGui::BeginDisabled(isTransparent);  // can't be undone; a new race has the original materials again
    ImGui::Checkbox("Make the track transparent", &isTransparent);
    ImGui::EndDisabled();
  }
  static void MakeTransparent(TrackPiece& piece) {
    static engine::Static<engine::Owned<engine::Material>> transparentMaterial;
    if (!transparentMaterial) transparentMaterial = engine::Material::Create("Ghost");
    const Ref<GroupMaterialSetter> setter = piece.object->Add<GroupMaterialSetter>();
    setter->material = transparentMaterial.get();
    setter->SetMaterials();
  }

  // ---- the track piece
  static Ref<TrackPiece> PieceBelowPlayer(GameEngine& race) {
    const bool hasTrack = race.Level() && race.Level()->trackManager && GameEngine::PlayerCar();
    return hasTrack ? race.Level()->trackManager->GetTrackPieceUnderObject(GameEngine::PlayerCar()->object) : nullptr;
  }
  static void DrawPiece(TrackPiece& piece) {
    ImGui::TextUnformatted(piece.object->name.c_str());
    if (const Ref<engine::SceneObject> road = piece.object->Child("track/road")) DrawMaterial(road);
    if (piece.resourceObjects) DrawResources(*piece.resourceObjects);
  }
  static void DrawMaterial(const Ref<engine::SceneObject>& road) {
    const MaterialLookupScript lookup{road};
    const Ref<engine::Material> material = lookup.GetMaterial();
    const std::string shader = material ? material->GetShader()->name : "no material";
    ImGui::TextWrapped("%s, %s", shader.c_str(), lookup.GetHash().c_str());  // the hash identifies the material
  }
  static void DrawResources(TrackResources& resources) {  // a button for each object that can appear on the piece
    for (const SceneObjectAsset* asset : resources.AllAssets()) {
      ImGui::PushID(asset);
      if (ImGui::SmallButton("Add")) resources.Load({asset});
      ImGui::SameLine();
      ImGui::TextUnformatted(asset->assetPath.c_str());
      ImGui::PopID();
    }
  }

  bool isTransparent = false;
};
const RaceTool::Registration registration = RaceTool::Register<RoadTool>();

}  // namespace
}  // namespace KovraEngine
