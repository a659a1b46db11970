#include "content/cars/ModelPieces.h"
#include "content/tracks/OpeningFilms.h"
#include "core/motion/LookTowards.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CameraNoiseObject.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/Drones.h"
#include "game/vehicle/physics/DriftCar.h"

namespace content {

namespace {
// Lets the drone follow the player's car until the race begins.
class OpeningDrone : public Component {
 public:
  Ref<DroneController> drone;
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(drone);
  }
  void EachFrame() override;
};
REGISTER(OpeningDrone);
}  // namespace

void OpeningDrone::EachFrame() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool isVisible = race && race->EngineState() != ENGINESTATE::cinematic;  // hidden during the level's cutscene
  drone->object->SetActive(isVisible);
  if (!isVisible || !GameEngine::PlayerCar()) return;

  const bool hasRaceBegun = race->EngineState() == ENGINESTATE::running;
  drone->SetTarget(hasRaceBegun ? nullptr : GameEngine::PlayerCar()->object->Transform());
  if (hasRaceBegun) SetEnabled(false);
}

// Adds the drone's body with a camera and a lamp, and four arms with rotors. x to the right, y up, z forward, in m
static void BuildDrone(MeshBuilder& builder) {
  constexpr float rotorDistance = .42f, rotorRadius = .27f;  // rotorDistance: x and z of the rotors
  const Brush shell = Brush::Lacquer(0xE8EAEC, {.roughness = .4f}), dark{0x1B1E23}, lamp{0xFF3020, Surface::Glow}, rotor{0x5A6068};
  builder.Box({0, 0, 0}, {.34f, .14f, .46f}, shell);
  builder.Box({0, -.13f, .16f}, {.16f, .14f, .18f}, dark);  // camera
  builder.Box({0, .02f, -.26f}, {.08f, .05f, .04f}, lamp);
  for (float x : {-rotorDistance, rotorDistance})
    for (float z : {-rotorDistance, rotorDistance}) {
      builder.Beam({0, 0, 0}, {x, .05f, z}, /*thickness=*/.045f, dark);
      builder.Column({x, .09f, z}, rotorRadius, rotorRadius, /*height=*/.015f, 12, rotor);
    }
}

void AddOpeningDrone(SceneObject& parent) {
  const Ref<SceneObject> drone = SceneObject::Create("drone", &parent);
  // The drone starts above the left side of the road, ahead of the first row of cars.
  drone->Transform()->SetLocalPosition({-5, 6, 104});
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh, MeshBuilder::Kind::Moving);
  BuildDrone(builder);
  const Ref<MeshRenderer> body = AddPiece(*drone, "body", std::move(mesh));
  body->castsShadow = true;
  body->object->Add<KovraEngine::CameraNoiseObject>();  // lets the drone sway, since it hovers

  const Ref<LerpToOffsetPosition> follower = drone->Add<LerpToOffsetPosition>();
  follower->offset = {6, 6.5f, 21};  // at speed the drone falls back by some metres, and stays clear of the cameras
  follower->lerpAmount = 8;
  drone->Add<LookTowards>();
  parent.Add<OpeningDrone>()->drone = drone->Add<DroneController>();
}

}  // namespace content
