// Civilian cars of the traffic: Hatch, Saloon, Cruiser, Police, Pickup and Van. Their shapes are in CarTraits.cpp.
#include "content/cars/CarMeshes.h"
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/MeshBuilder.h"
#include "core/Layers.h"
#include "engine/core/Static.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/DrawnMesh.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/audio/CivilianSirenAudio.h"
#include "game/race/effects/CivilianCarShadow.h"
#include "game/race/effects/FXSirenLights.h"
#include "game/race/effects/MeshRendererVisibilityCallback.h"
#include "game/race/effects/TrafficLamps.h"
#include "game/race/traffic/CivilianCar.h"

using KovraEngine::CivilianCar;

namespace content {

// ---- looks

// Returns the colours for a kind of car. Each car gets one of them.
static std::vector<Color> PaintsOf(const std::string& kind) {
  const Color white = Color::Hex(0xE9E7E1), silver = Color::Hex(0x9AA0A6), gray = Color::Hex(0x33373C);
  const Color red = Color::Hex(0x7A2E2A), blue = Color::Hex(0x2F5D8C), green = Color::Hex(0x5D7A5A), sand = Color::Hex(0xC9B48A);
  if (kind == "Cruiser") return {Color::Hex(0xF2B705)};  // the yellow of taxis
  if (kind == "Police") return {Color::Hex(0x15181F)};   // black
  if (kind == "Van") return {white, Color::Hex(0x3D5A80), Color::Hex(0xB0433A)};
  return {white, silver, gray, red, blue, green, sand};
}

// Returns whether a piece gets the colour of its car. The doors of police cars are always white.
static bool IsPaintedLikeCar(const CarPiece& piece, const std::string& kind) {
  const bool isDoor = piece.part == CarPart::DoorL || piece.part == CarPart::DoorR;
  return piece.finish == Finish::Paint && !(kind == "Police" && isDoor);
}

// ---- meshes

// The meshes of a civilian car. Making them takes long, so it is done on a worker thread.
struct CivilianShape : Object {
  Car car;
  Owned<Mesh> paint{new Mesh};     // parts in the car's colour
  Owned<Mesh> fittings{new Mesh};  // the rest of the body
  std::vector<Owned<Mesh>> wheels;
};

static std::string CivilianShapePath(const std::string& path) { return "Vehicle/CivilianShape/" + BaseName(path); }

static Owned<CivilianShape> MakeCivilianShape(const std::string& path) {
  const std::string kind = BaseName(path);
  Owned<CivilianShape> shape(new CivilianShape);
  shape->car = MakeCar("civilian" + kind, CarClass::Street, /*tier=*/1);
  const Car& car = shape->car;

  Mesh whole;  // casts the shadow, as one shape instead of two
  for (const CarPiece& piece : car.pieces) {
    Mesh& mesh = IsPaintedLikeCar(piece, kind) ? *shape->paint : *shape->fittings;
    AppendPiece(mesh, piece, Matrix4(1), {.lamps = Lamps::On});
    AppendPiece(whole, piece, Matrix4(1));
  }
  whole.Changed();
  SetShadowShape(*shape->paint, whole);
  AddLods(*shape->paint);
  AddLods(*shape->fittings);

  for (size_t i = 0; i < car.wheels.size(); ++i) {
    shape->wheels.push_back(MakeWheel(car, i));
    AddLods(*shape->wheels.back());
  }
  return shape;
}

static const ResourceMaker civilianShapes("Vehicle/CivilianShape/*", &MakeCivilianShape, ResourceSource::OnAnyThread);

// ---- the parts of a car

// Adds the body, and returns the renderer of its painted part.
static Ref<MeshRenderer> AddBody(SceneObject& root, CivilianShape& shape, CivilianCar& civilian) {
  AddPiece(root, "fittings", std::move(shape.fittings));
  const Ref<MeshRenderer> painted = AddPiece(root, "paint", std::move(shape.paint));
  painted->SetSharedMaterial(Resources::Load<Material>("Vehicle/Paint/paint_gloss_white"));
  painted->castsShadow = true;
  civilian.m_Paint = {painted};
  civilian.meshRendererVisibilityCallback = painted->object->Add<MeshRendererVisibilityCallback>();
  return painted;
}

static void AddWheels(SceneObject& root, CivilianShape& shape, CivilianCar& civilian) {
  const Car& car = shape.car;
  for (size_t i = 0; i < car.wheels.size(); ++i) {
    const Ref<MeshRenderer> wheel = AddPiece(root, "wheel", std::move(shape.wheels[i]));
    wheel->object->Transform()->SetLocalPosition(car.wheels[i].center);
    civilian.m_Wheels.push_back(wheel->object->Transform());
  }
  civilian.m_WheelRadius = car.wheels[Car::FrontLeft].radius;
  civilian.m_WheelBaseLength = car.wheels[Car::FrontLeft].center.z - car.wheels[Car::RearLeft].center.z;
}

static constexpr float lightBarHeight = .12f;  // m

// Adds the housing of a police car's lights: white in the middle, red on the left and blue on the right.
static void AddLightBar(SceneObject& root, Vector3 position) {
  constexpr float width = 1.1f, whiteHalfWidth = .12f;  // m
  constexpr Brush::LacquerLook look{.roughness = .4f};
  Owned<Mesh> bar(new Mesh);
  MeshBuilder builder(*bar);
  builder.Box(position, {whiteHalfWidth * 2, lightBarHeight, .26f}, Brush::Lacquer(0xD8DCE2, look));
  for (auto [side, color] : {std::pair(-1.f, 0xC01818u), {1.f, 0x1838D0u}}) {
    const Vector3 toSide(side * (width / 4 + whiteHalfWidth / 2), 0, 0);
    builder.Box(position + toSide, {width / 2 - whiteHalfWidth, lightBarHeight, .24f}, Brush::Lacquer(color, look));
  }
  AddPiece(root, "bar", std::move(bar));
}

// Adds the flashing lights and the sound of a police car, with the light bar on the roof. A crash switches lights and sound off.
static void AddSiren(SceneObject& root, const Car& car, CivilianCar& civilian) {
  constexpr float behindMiddle = .3f, innerLamp = .25f, outerLamp = .5f;  // m
  const Vector3 roof(0, car.height - .02f, car.centerZ - behindMiddle);
  AddLightBar(root, roof);

  const Ref<SceneObject> siren = SceneObject::Create("siren", &root);
  siren->Transform()->SetLocalPosition(roof);
  const Ref<FXSirenLights> lights = siren->Add<FXSirenLights>();
  const auto addLamp = [&](const char* path, float x) {
    const Ref<SceneObject> lamp = Resources::Load<SceneObject>(path)->Copy(siren);
    lamp->Transform()->SetLocalPosition({x, lightBarHeight / 2, 0});
    return lamp;
  };
  lights->redLights = {addLamp("Vehicle/FX/fx_sirenRed", -outerLamp), addLamp("Vehicle/FX/fx_sirenRed", -innerLamp)};
  lights->blueLights = {addLamp("Vehicle/FX/fx_sirenBlue", innerLamp), addLamp("Vehicle/FX/fx_sirenBlue", outerLamp)};
  siren->Add<KovraAudio::CivilianSirenAudio>();
  civilian.m_DeactivateOnCrash.push_back(siren);
}

// Adds the headlamps and tail lamps, which TrafficLamps switches on near the camera. A crash switches them off.
static void AddLamps(SceneObject& root, const Car& car, CivilianCar& civilian) {
  const Ref<SceneObject> lamps = SceneObject::Create("lamps", &root);
  lamps->Add<TrafficLamps>();
  const auto addLamp = [&](const char* path, Vector3 position) {
    const Ref<SceneObject> lamp = Resources::Load<SceneObject>(path)->Copy(lamps);
    lamp->Transform()->SetLocalPosition(position);
    lamp->SetActive(false);
    return lamp;
  };
  for (const Marker& marker : car.markers) {
    if (marker.name.starts_with("lampRear")) {
      addLamp("Vehicle/FX/fx_lightRear", marker.position);
    } else if (marker.name.starts_with("lampFront")) {
      const Ref<SceneObject> headlamp = addLamp("Vehicle/FX/fx_lightFront", marker.position);
      headlamp->Transform()->SetLocalEulerAngles({0, 180, 0});  // lamps are made to shine backwards; see CarLights.cpp
    }
  }
  civilian.m_DeactivateOnCrash.push_back(lamps);
}

// Adds the soft shadow, which is visible together with the body. A crash switches it off, since the shadow of a rolling car would
// darken walls.
static void AddShadow(SceneObject& root, const Car& car, Ref<MeshRenderer> body, CivilianCar& civilian) {
  const Ref<SceneObject> shadow = AddSoftShadow(root, {car.width, car.length}, car.centerZ)->object;
  shadow->Add<KovraEngine::CivilianCarShadow>()->m_Renderers = {body};
  civilian.m_DeactivateOnCrash.push_back(shadow);
}

// Returns a material that hardly slows cars down, so that wrecks keep sliding.
static Ref<PhysicMaterial> SlipperyMaterial() {
  static Static<Owned<PhysicMaterial>> material;
  if (!material) {
    material.reset(new PhysicMaterial{});
    material->staticFriction = .01f;
    material->dynamicFriction = .01f;
  }
  return material.get();
}

static void AddCollider(SceneObject& root, const Car& car) {
  constexpr float clearance = .12f;  // height in m of the collider above the ground, so that the car drives over low obstacles
  const Ref<BoxCollider> box = root.Add<BoxCollider>();
  box->SetSize({car.width, car.height - clearance, car.length});
  box->SetCenter({0, (car.height + clearance) / 2, car.centerZ});
  box->SetMaterial(SlipperyMaterial());
}

// ---- whole cars

static Owned<SceneObject> MakeCivilian(const std::string& path) {
  const std::string kind = BaseName(path);
  const Ref<CivilianShape> shape = Resources::Load<CivilianShape>(CivilianShapePath(path));
  const Car& car = shape->car;

  Owned<SceneObject> root = SceneObject::CreateTemplate(kind);
  root->layer = Layers::EngineCivilian;
  root->Add<RigidBody>();
  const Ref<CivilianCar> civilian = root->Add<CivilianCar>();
  civilian->m_PaintColors = PaintsOf(kind);
  const Ref<MeshRenderer> body = AddBody(*root, *shape, *civilian);
  if (kind == "Police") AddSiren(*root, car, *civilian);
  AddLamps(*root, car, *civilian);
  AddWheels(*root, *shape, *civilian);
  AddShadow(*root, car, body, *civilian);
  AddCollider(*root, car);
  civilian->m_CrashEffect = MakeEffect("crashSparks", root.get());
  Resources::Unload(shape);  // its meshes have been moved out
  return root;
}

// The shape is made first, on a worker thread.
static const ResourceMaker civilians("Vehicle/Civilian/*", &MakeCivilian, ResourceMaker::From<CivilianShape>(&CivilianShapePath));

// Parked cars at the roadside.
static const ResourceMaker parked("Vehicle/Parked/*", [](const std::string& path) {
  Owned<SceneObject> root = SceneObject::CreateTemplate("parked");
  const Ref<CivilianCar> car =
      Resources::Load<CivilianCar>("Vehicle/Civilian/" + BaseName(path))->object->Copy(root.get())->Get<CivilianCar>();
  car->m_AlwaysStationary = true;
  car->object->Child("lamps")->Destroy();  // parked without lights
  return root;
});

}  // namespace content
