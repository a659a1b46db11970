#pragma once
#include "content/cars/CarMaker.h"
#include "engine/core/Scene.h"

namespace content {

// Adds two inactive objects with collision meshes to the model of a car's body. Vehicle uses one of them in races, and the other in
// the garage. offset: from the space of the car to that of the model
void AddColliders(SceneObject& model, const Car& car, Vector3 offset);

}  // namespace content
