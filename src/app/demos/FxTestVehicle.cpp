#include "app/demos/FxTestVehicle.h"
#include <imgui/imgui.h>
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/physics/RigidBody.h"
#include "game/race/effects/FxExhaust.h"
#include "game/race/effects/FxSpark.h"
#include "game/vehicle/assembly/Vehicle.h"

using namespace engine;

void FxTestVehicle::Draw() {
  if (ImGui::Button("Shatter")) Trigger();
  ImGui::SameLine();
  if (ImGui::Button("Reset")) Clear();
  DrawFlameButtons();
  DrawSparkButtons();
}

void FxTestVehicle::EachFrame() {
  if (!Input::IsReleased(Key::Z)) return;
  if (cornerSparks) cornerSparks->Stop();
  cornerSparks = StartRoutine(SpawnCorners());
}

// ---- the crash

void FxTestVehicle::Trigger() {
  if (!vehicle) return;
  if (repair) repair->Stop();
  repair = StartRoutine(IReset());
  vehicle->TriggerCrash();
  const Ref<RigidBody> body = vehicle->MeshCollider ? vehicle->MeshCollider->Body() : nullptr;
  if (!body) return;
  // A light body that is pushed up beside its middle is thrown into the air and turns over.
  body->SetMass(10);  // kg
  body->AddForceAtPosition({0, 120, 0}, object->Transform()->Position() + Vector3Right * .4f, ForceMode::Impulse);
}

Routine FxTestVehicle::IReset() {
  co_await Seconds(3);
  Clear();
}

void FxTestVehicle::Clear() {
  if (!vehicle) return;
  vehicle->TransformBody->SetLocalPosition(Vector3(0));
  vehicle->TransformBody->SetLocalEulerAngles(Vector3(0));
  vehicle->ResetCrash();
}

// ---- flames and sparks

template <class T> std::vector<Ref<T>> FxTestVehicle::Parts() const {
  return vehicle ? vehicle->object->All<T>(Scope::Descendants) : std::vector<Ref<T>>();
}

template <class Place> void FxTestVehicle::Spark(Place place) {
  for (auto& spark : Parts<FxSpark>()) spark->SetAmount(place, /*p=*/1, float(Clock::time));
}

// The numbers on the buttons have no effect: each button plays the flame of middle strength.
void FxTestVehicle::DrawFlameButtons() {
  for (const char* label : {"E 0.00", "E 0.25", "E 0.50", "E 0.75", "E 1.00"}) {
    if (ImGui::Button(label))
      for (auto& exhaust : Parts<FxExhaust>()) exhaust->PlayNitro(FxNitroStrength::Mid);
    ImGui::SameLine();
  }
  ImGui::NewLine();
}

void FxTestVehicle::DrawSparkButtons() {
  using enum FxSpark::eDirection;
  ImGui::TextUnformatted("Sparks Directions");
  for (const FxSpark::eDirection corner : {corner0, corner1, corner2, corner3}) {
    if (ImGui::Button(std::string(EnumNames<FxSpark::eDirection>::Of(corner)).c_str())) Spark(corner);
    ImGui::SameLine();
  }
  if (ImGui::Button("WorldPos")) Spark(object->Transform()->Position());
}

Routine FxTestVehicle::SpawnCorners() {
  // Passes a position instead of a corner, to test whether FxSpark finds the nearest corner.
  constexpr Vector3 frontLeftCorner(-.884f, .15f, .93f);  // m, of a car at the world's origin
  const double end = Clock::time + 10;
  while (Clock::time < end) {
    Spark(frontLeftCorner);
    co_await NextFrame();
  }
}
