#include <imgui/imgui.h>
#include "engine/storage/Resources.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/TruckBossAttackController.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/setpieces/TruckBossSpawner.h"
#include "game/vehicle/physics/DriftCar.h"
#include "tools/tester/RaceTool.h"

using engine::Ref, engine::Resources, engine::SceneObject;

namespace KovraEngine {
namespace {

// Adds a boss truck to any race, with bombs and optionally missiles. Derives from Object, since only objects can listen to events.
class BossTool : public RaceTool, public engine::Object {
 public:
  BossTool() { GameEvents::EngineStateChanged.Add<&BossTool::OnEngineStateChanged>(this); }
  ~BossTool() override {
    if (spawner) spawner->object->Destroy();
  }
  const char* Title() const override { return "Boss truck"; }
  void Draw() override {
    bool isOn = bool(spawner);
    ImGui::TextUnformatted("From the next start:");
    if (ImGui::Checkbox("Truck", &isOn)) {
      if (isOn) AddSpawner();
      else spawner->object->Destroy();
    }
    ImGui::Checkbox("Missiles", &hasMissiles);
  }

 private:
  void AddSpawner() {  // the truck itself appears at the next start
    spawner = SceneObject::Create("boss truck")->Add<TruckBossSpawner>();
    spawner->m_Controller = Resources::Load<TruckBossController>("Extras/TruckBossController")
                                ->object->Copy(spawner->object)
                                ->Get<TruckBossController>();
  }
  void OnEngineStateChanged(const EngineStateEvent& event) {
    const bool hasRaceBegun = event.newState == ENGINESTATE::running && event.oldState != ENGINESTATE::paused;
    if (!hasRaceBegun) return;
    if (missiles) missiles->object->Destroy();  // the missiles of the previous race
    if (hasMissiles && spawner && spawner->m_Controller->Car()) FireMissiles();
  }
  void MakeMissilesTemplate() {
    missilesTemplate = SceneObject::CreateTemplate("missiles");
    const Ref<TruckBossAttackController> attack = missilesTemplate->Add<TruckBossAttackController>();
    attack->m_ProjectileData = {.ProjectileTemplate = Resources::Load<Gameplay::FormationAttackProjectile>("Race/GunshipMissile"),
        .Damage = 20,
        .DamageRadius = 2.4f};
    attack->m_TargetMarkerTemplate = Resources::Load<Gameplay::FormationAttackTargetMarker>("Race/AttackMarker");
  }
  void FireMissiles() {
    if (!missilesTemplate) MakeMissilesTemplate();
    // Two targets on one side of the road, chosen at random, then one in its middle. Places: shares of the road's width
    static const Gameplay::FormationAttackFormation formation{.Rows = {{0, .25f}, {.5f}}, .AllowColumnInversion = true};
    static const Gameplay::FormationAttackSequence sequence{.Formations = {formation},
        .InitialDelay = 3,            // s
        .TargetLockTime = {1.4f, 2},  // s
        .LeadDistance = 85};          // m ahead of the player
    missiles = missilesTemplate->Copy(spawner->m_Controller->Car()->object)->Get<TruckBossAttackController>();
    missiles->Bind(spawner->m_Controller);
    missiles->PlaySequence(&sequence);
  }
  Ref<TruckBossSpawner> spawner;
  Ref<TruckBossAttackController> missiles;
  engine::Owned<SceneObject> missilesTemplate;
  bool hasMissiles = false;
};
const RaceTool::Registration registration = RaceTool::Register<BossTool>();

}  // namespace
}  // namespace KovraEngine
