// The cars of the traffic: plain, in the colours that people buy.
#include "content/cars/CarMaker.h"
#include "content/cars/Models.h"
#include "content/effects/Effects.h"
#include "core/Layers.h"
#include "engine/core/Static.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/storage/Resources.h"
#include "race/traffic/CivilianCar.h"

using KovraEngine::CivilianCar;

namespace content {

static Ref<PhysicMaterial> Slippery() {                // a wreck slides on
  static Static<Owned<PhysicMaterial>> material;
  if (!material) material.reset(new PhysicMaterial{}), material->staticFriction = material->dynamicFriction = .01f;
  return material.get();
}

static std::vector<Colour> PaintsOf(const std::string& kind) {
  if (kind == "Cruiser") return {Colour::Hex(0xF2B705)};               // a taxi
  if (kind == "Van") return {Colour::Hex(0xE9E7E1), Colour::Hex(0x3D5A80), Colour::Hex(0xB0433A)};
  return {Colour::Hex(0xE9E7E1), Colour::Hex(0x9AA0A6), Colour::Hex(0x33373C), Colour::Hex(0x7A2E2A), Colour::Hex(0x2F5D8C), Colour::Hex(0x5D7A5A), Colour::Hex(0xC9B48A)};
}

static void AddBody(SceneObject& root, const Car& car, CivilianCar& civilian) {
  Owned<Mesh> paint(new Mesh), rest(new Mesh);
  Mesh whole;
  for (const CarPiece& piece : car.pieces) {
    AppendPiece(piece.finish == Finish::Paint ? *paint : *rest, piece, Matrix4(1), Colour::Hex(0xFFFFFF), true);
    AppendPiece(whole, piece, Matrix4(1), Colour(), false);
  }
  whole.Changed();
  paint->shadow = whole.Coarser(.12f);
  AddPiece(root, "fittings", std::move(rest));
  Ref<MeshRenderer> painted = AddPiece(root, "paint", std::move(paint));
  painted->SetSharedMaterial(Resources::Load<Material>("Vehicle/Paint/paint_gloss_white"));
  painted->castsShadow = true;
  civilian.m_Paint = {painted};
}

static void AddWheels(SceneObject& root, const Car& car, CivilianCar& civilian) {
  for (size_t i = 0; i < car.wheels.size(); ++i) {
    Ref<MeshRenderer> wheel = AddPiece(root, "wheel", MakeWheel(car, i));
    wheel->object->Transform()->SetLocalPosition(car.wheels[i].centre);
    civilian.m_Wheels.push_back(wheel->object->Transform());
  }
  civilian.m_WheelRadius = car.wheels[0].radius;
  civilian.m_WheelBaseLength = car.wheels[0].centre.z - car.wheels[2].centre.z;
}

static const ResourceMaker civilians("Vehicle/Civilian/*", [](const std::string& path) {
  const std::string kind = path.substr(path.rfind('/') + 1);
  const Car car = MakeCar("civilian" + kind, CarClass::Street, 1);
  Owned<SceneObject> root = SceneObject::CreateTemplate(kind);
  root->layer = Layers::EngineCivilian;
  root->Add<RigidBody>();
  Ref<CivilianCar> civilian = root->Add<CivilianCar>();
  AddBody(*root, car, *civilian);
  AddWheels(*root, car, *civilian);
  constexpr float clearance = .12f;                    // m: what it drives over
  Ref<BoxCollider> box = root->Add<BoxCollider>();
  box->SetSize({car.width, car.height - clearance, car.length});
  box->SetCenter({0, (car.height + clearance) / 2, car.middle});
  box->SetMaterial(Slippery());
  civilian->m_PaintColors = PaintsOf(kind);
  civilian->m_CrashEffect = MakeEffect("crashSparks", root.get());
  return root;
});

}  // namespace content
