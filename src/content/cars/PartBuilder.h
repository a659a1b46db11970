#pragma once
#include "content/cars/CarMaker.h"
#include "engine/core/Scene.h"
#include "game/data/cars/DPart.h"

namespace content {

// Builds the model of one part, or of the car's body, from the shape of the whole car. PartModels.cpp uses it for each model.
class PartBuilder {
 public:
  // row: none for wings that fit any car; slot: Car for the body; offset: from the space of the car to that of the model
  PartBuilder(SceneObject& model, const Car& car, Row<DCar> row, DPart::ePartType slot, Vector3 offset)
      : model(model), car(car), row(row), slot(slot), offset(offset) {}
  void BuildBody();
  void BuildPart();
  void BuildWing();

 private:
  bool IsInSlot(CarPart part) const;
  void AddMeshes();
  void AddDoor(CarPart part, const char* name);
  void AddShadowShape();

  // Hinges, and placeholders that the car replaces by the actual effects
  template <class T> Ref<T> AddNode(const char* name, Vector3 position);
  void AddEffects();
  void AddMarkedNodes();
  void AddHinge(const Marker& marker);
  void AddLight(const Marker& marker);

  SceneObject& model;
  const Car& car;
  const Row<DCar> row;
  const DPart::ePartType slot;
  const Vector3 offset;
};

// Offsets for PartBuilder. The origin of a car is on the ground.
Vector3 OffsetToAxle(const Car& car);      // puts the model's origin at the height of the front axle
Vector3 OffsetToWingFoot(const Car& car);  // puts the model's origin at the foot of the car's wing

}  // namespace content
