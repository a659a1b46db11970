#include <imgui/imgui.h>
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Log.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Renderer.h"
#include "game/race/session/GameEngine.h"
#include "tools/tester/RaceTool.h"

using engine::MeshRenderer, engine::Ref, engine::SceneObject, engine::Vector3;

namespace KovraEngine {
namespace {

// Follows the player's car, and lists the ground below it that shows no shadows: either nothing is rendered there, or its renderer
// doesn't receive shadows.
class PlayerTracker : public RaceTool {
 public:
  const char* Title() const override { return "Ground without shadows"; }
  void Reset() override {  // clears the results; the search restarts in the next race
    notRendered.clear();
    withoutShadows.clear();
  }
  void Draw() override {
    ImGui::Checkbox("Search while driving", &isOn);
    ImGui::Checkbox("Switch shadows on where they are missing", &forceShadows);
    List("Not rendered", notRendered);
    List("Doesn't receive shadows", withoutShadows);
    if (ImGui::Button("Log both lists")) LogOutput();
  }
  void EachFrame() override {
    if (!isOn) return;
    constexpr float interval = .75f;  // s of game time
    timeSinceCheck += Timers::GameDT();
    if (timeSinceCheck < interval) return;
    timeSinceCheck = 0;
    CheckGround(GameEngine::CarPosition());
  }

 private:
  using Names = std::vector<std::string>;
  static void List(const char* title, const Names& names) {
    ImGui::Text("%s: %zu", title, names.size());
    for (const std::string& name : names) ImGui::BulletText("%s", name.c_str());
  }
  static void AddUnique(Names& names, const std::string& name) {
    if (std::ranges::find(names, name) == names.end()) names.push_back(name);
  }

  void CheckGround(Vector3 carPosition) {
    constexpr float startHeight = 2;    // m above the car's position, so that the ray doesn't start below the ground
    constexpr float maxDistance = 100;  // m
    const Vector3 start = carPosition + engine::Vector3Up * startHeight;
    const engine::RaycastHit hit = engine::Physics::RaycastDown(start, maxDistance, LayerMasks::Default | LayerMasks::EngineGround);
    if (!hit) return;

    SceneObject& ground = *hit.Object();
    const Ref<SceneObject> piece = ground.Parent();
    const std::string name = piece ? piece->name + "/" + ground.name : ground.name;
    const std::vector<Ref<MeshRenderer>> renderers = RenderersAt(hit.point, piece ? *piece : ground);
    if (renderers.empty()) return AddUnique(notRendered, name);
    if (std::ranges::any_of(renderers, [](const Ref<MeshRenderer>& renderer) { return renderer->receivesShadow; })) return;

    AddUnique(withoutShadows, name);
    if (!forceShadows) return;
    for (const Ref<MeshRenderer>& renderer : renderers) renderer->receivesShadow = true;
  }

  // Returns what is rendered at a point; a track piece's visible meshes are siblings of its colliders.
  static std::vector<Ref<MeshRenderer>> RenderersAt(Vector3 point, SceneObject& piece) {
    constexpr Vector3 margin(.1f, .5f, .1f);  // m; flat ground has bounds without height
    std::vector<Ref<MeshRenderer>> renderers = piece.All<MeshRenderer>(engine::Scope::Descendants);
    std::erase_if(renderers, [&](const Ref<MeshRenderer>& renderer) {
      engine::Bounds box = renderer->WorldBounds();
      box.extents += margin;
      return !box.Contains(point);
    });
    return renderers;
  }

  void LogOutput() const {
    engine::LogInfo("Missing Shadows:");
    for (const std::string& name : notRendered) engine::LogInfo("[" + name + "]");
    engine::LogInfo("Turned Off Shadows Receivers:");
    for (const std::string& name : withoutShadows) engine::LogInfo("[" + name + "]");
  }

  bool isOn = false;
  bool forceShadows = false;
  float timeSinceCheck = 0;  // s
  // Names of the ground, as "track piece/part"
  Names notRendered;
  Names withoutShadows;
};
const RaceTool::Registration registration = RaceTool::Register<PlayerTracker>();

}  // namespace
}  // namespace KovraEngine
