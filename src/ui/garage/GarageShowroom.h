#pragma once
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"
#include "engine/render/Camera.h"
#include "vehicle/assembly/VehicleBuilder.h"

// A car in an evening hall, within the interface: to look at from all sides. It is drawn only when something has changed.
class GarageShowroom : public engine::RectPart, public engine::PointerDrag {
 public:
  void Show(const KovraEngine::Vehicles::VehicleDescriptor& descriptor);
  void AtDrag(engine::PointerEvent& event) override;
  void AtCreation() override;
  void EachFrame() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  using Vehicle = engine::Ref<KovraEngine::Vehicles::Vehicle>;
  engine::Routine Load(std::string descriptor);
  void Place(Vehicle car, float side);
  void Draw();
  static constexpr float distance = 11;                // m from the car
  float width = 5.4f;                                  // m that must be seen
  float height = .6f, aside = 0;                       // m above the floor and to the right of the car, at which the camera looks

  engine::Ref<engine::SceneObject> stage, disc;
  engine::Ref<engine::Camera> camera;
  engine::Owned<engine::RenderTexture> picture;
  engine::Ref<engine::RunningRoutine> loading;
  float angle = 150, turning = 0;                      // degrees; a second
  bool isStale = true;
};
