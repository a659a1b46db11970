/*
 * Builds a car once from its movement record, then poses it for whatever time Update gets. The
 * anchor stays on the road and carries the body and the shadow; the body adds elevation and tilt,
 * and carries lamps, trails and skid marks. Update computes the pose from the time alone and
 * accumulates nothing, so the same time gives the same pose.
 */
#include "app/demos/DrawingCar.h"
#include "app/demos/DrawingLight.h"
#include "engine/core/Core.h"
#include "engine/render/Lines.h"
#include "engine/render/Projector.h"
#include "engine/render/Shapes.h"

using namespace engine;
using content::Car, content::Lamps;

// Positions on the car are in m: x to its right, y up, z ahead.

DrawingCar::DrawingCar(const MovingCar& movement, Lamps headlamps)
    : movement(movement),
      model(content::MakeCar(movement.car, movement.carClass, movement.tier)),
      anchor(SceneObject::Create("anchor of " + std::string(movement.car))),
      body(SceneObject::Create(movement.car, anchor)),
      flareMaterial(Material::Create("Flare")),
      trailMaterial(Material::Create("Line")),
      skidMarkMaterial(Material::Create("Line")) {
  // Keywords belong to a material, so trails and skid marks need one each, although both are
  // created as "Line".
  trailMaterial->EnableKeyword("SHINES");
  skidMarkMaterial->EnableKeyword("RUBBER");

  const bool isDark = headlamps == Lamps::On;
  // The steering angle and the lit lamps are fixed here, since Update doesn't rebuild the mesh. By
  // day, braking alone is enough to light the lamps.
  mesh = content::MakeWholeCar(model, movement.steeringAngle, isDark || movement.isBraking ? Lamps::On : Lamps::Off);
  body->Add<MeshRenderer>()->mesh = mesh.get();
  if (isDark) AddHeadlamps();
  AddRearLamps(isDark);
  AddShadow();
  if (movement.leavesSkidMarks) AddSkidMarks();
}

void DrawingCar::Update(const DrawingCourse& course, const RaceScene& scene, float time) {
  // A time before the picture puts a car with positive speed further back. Example: 1.5 s before
  // the picture, the rival in Takedown() is at 300 + 3.2 - 44 * 1.5 = 237.2 m.
  const DrawingCourse::Point road = course.PointAt(scene.distance + movement.distanceAhead + movement.speed * time);
  const Quaternion roadRotation = LookRotation(road.forward);
  constexpr float heightAboveRoad = .02f;  // m
  const Vector3 offset(movement.lateralOffset + movement.lateralSpeed * time, heightAboveRoad, 0);
  anchor->Transform()->SetPositionAndRotation(road.position + roadRotation * offset, roadRotation);

  body->Transform()->SetLocalPosition({0, movement.elevation, 0});
  // The rightmost rotation applies first: roll, then pitch, then slip about the vertical. Another
  // order would tilt the car about different axes.
  body->Transform()->SetLocalRotation(Euler(0, movement.slipAngle, 0) * Euler(movement.pitch, 0, 0) * Euler(0, 0, movement.roll));

  PropertyBlock light;
  // Measured on the driving line, regardless of the car's lateral offset. The property block keeps
  // the value separate for each car.
  light.SetVector("_NearLight", Vector4(course.LampsAt(road.position), 0));
  body->Get<MeshRenderer>()->SetPropertyBlock(light);
}

// ---- lamps

std::vector<Vector3> DrawingCar::MarkersNamed(std::string_view prefix) const {
  std::vector<Vector3> positions;
  for (const content::Marker& marker : model.markers)
    if (marker.name.starts_with(prefix)) positions.push_back(marker.position);
  return positions;
}

void DrawingCar::AddHeadlamps() {
  for (const Vector3& lamp : MarkersNamed("lampFront"))
    AddFlare({.position = lamp + Vector3(0, 0, .1f), .heading = 0, .color = Vector3(1, .9f, .7f) * 3.f, .size = 2.2f});

  const Ref<Light> beam = AddLight(body, Light::Kind::Beam, Vector3(2.2f, 1.9f, 1.4f) * 2.2f, /*range=*/40);
  beam->object->Transform()->SetLocalPosition({0, .7f, model.length / 2});
  // Falls .06 m per metre, so from a height of .7 m the middle of the beam meets a level road
  // about 12 m ahead.
  beam->object->Transform()->SetLocalRotation(LookRotation({0, -.06f, 1}));  // slightly down
}

void DrawingCar::AddRearLamps(bool isDark) {
  const float brightness = movement.isBraking ? 2 : 1;
  for (const Vector3& lamp : MarkersNamed("lampRear")) {
    if (isDark || movement.isBraking)
      AddFlare({.position = lamp - Vector3(0, 0, .1f),
          .heading = 180,
          .color = Vector3(1.6f, .06f, .04f) * brightness,
          .size = movement.isBraking ? 2.2f : 1.5f});
    if (movement.isBoosting) AddBoostTrail(lamp);
  }
  if (!isDark) return;
  const Ref<Light> light = AddLight(body, Light::Kind::Lamp, Vector3(1.8f, .08f, .06f) * brightness, /*range=*/10);
  light->object->Transform()->SetLocalPosition({0, .7f, -model.length / 2 - .3f});
}

void DrawingCar::AddFlare(const Flare& flare) {
  const Ref<SceneObject> object = SceneObject::Create("flare", body);
  object->Transform()->SetLocalPosition(flare.position);
  object->Transform()->SetLocalEulerAngles({0, flare.heading, 0});
  object->Transform()->SetLocalScale(Vector3(flare.size));
  const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
  renderer->mesh = SquareMesh();
  renderer->SetSharedMaterial(flareMaterial.get());
  // The colour goes into a property block because headlamps and rear lamps share one material.
  PropertyBlock color;
  color.SetVector("_Color", Vector4(flare.color, 1));
  renderer->SetPropertyBlock(color);
}

// During a boost, the rear lamps draw red lines into the air.
void DrawingCar::AddBoostTrail(Vector3 position) {
  const Ref<TrailRenderer> trail = SceneObject::Create("trail", body)->Add<TrailRenderer>();
  trail->object->Transform()->SetLocalPosition(position);
  trail->SetSharedMaterial(trailMaterial.get());
  trail->startWidth = trail->endWidth = .09f;
  trail->startColor = trail->endColor = Color::Hex(0xFF3E36, .55f);
  trail->shine = 1.6f;
  trail->life = .05f;
  trail->across = Vector3Up;
}

// ---- the ground

void DrawingCar::AddShadow() {
  const Ref<Projector> shadow = SceneObject::Create("Shadow", anchor)->Add<Projector>();
  // Starts .6 m above the body's origin and reaches 2 m down, so a car raised by more than about
  // 1.4 m throws no shadow on the road. As a child of the anchor, it ignores pitch and roll.
  shadow->object->Transform()->SetLocalPosition({0, movement.elevation + .6f, model.centerZ});
  shadow->object->Transform()->SetLocalEulerAngles({90, movement.slipAngle, 0});  // down
  // The picture is larger than the car, since the shadow has soft edges.
  shadow->orthographicSize = model.length / 2 * 1.15f;
  // Relative to the length of the picture: a car of 4 m by 2 m gets a picture of 4.6 m by 2.53 m.
  shadow->aspectRatio = model.width / model.length * 1.1f;
  shadow->farClipPlane = 2;
}

void DrawingCar::AddSkidMarks() {
  for (const Car::WheelIndex wheel : {Car::FrontLeft, Car::FrontRight, Car::RearLeft, Car::RearRight}) {
    const Vector3 center = model.wheels[wheel].center;
    const bool isRear = wheel >= Car::RearLeft;  // the rear tyres leave wider and darker marks
    const Ref<TrailRenderer> mark = SceneObject::Create("skid mark", body)->Add<TrailRenderer>();
    mark->object->Transform()->SetLocalPosition({center.x, .015f, center.z});
    mark->SetSharedMaterial(skidMarkMaterial.get());
    mark->startWidth = mark->endWidth = isRear ? .26f : .18f;
    mark->startColor = mark->endColor = Color::Hex(0x222020, isRear ? .8f : .45f);
    mark->life = 12;
    mark->step = .3f;
    // Cancels the body's slip. With a slipAngle of -34, the direction is turned by +34 degrees, so
    // the width of the mark is measured across the road and not across the car.
    mark->across = Euler(0, -movement.slipAngle, 0) * Vector3Right;  // across the direction of movement
  }
}
