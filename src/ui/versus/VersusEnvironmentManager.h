#pragma once
#include <string>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Camera.h"

class VersusEnvironmentCarSetup;

// A picture of the hall behind the opponent search, where the cars of a versus race drive in. Car 0 is the player's, the others are
// the opponents'. In landscape the cars stand side by side; in portrait the opponents' cars are one above the other.
class VersusEnvironmentManager : public engine::RectPart {
 public:
  static constexpr int PlayerCar = 0;
  // descriptor: as written by VehicleDescriptor::Serialize. If the car can't be built, its place stays empty.
  engine::Routine BindVehicleAsync(int index, std::string descriptor);
  void PlayVehicleReveal(int index);  // the car drives in
  void PlayCameraPan();
  void ResetCarPositions(bool isPortrait);  // after a rotation of the device: moves all cars to the end of their drive-in
  void FreezePicture();                     // stops drawing: the race that is loading would change the lighting of the hall
  void DestroyVehicles();
  // Returns the height of the car's lower edge in the picture, from 0 (bottom) to 1. The driver's card has room below it.
  float GetHeightBelow(int index) const;

  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;

 private:
  static constexpr int carCount = 4;
  engine::Ref<VersusEnvironmentCarSetup> CarAt(int index) const;  // null if there is no such place, or no hall
  void SetCarPoses(bool isPortrait);
  void SetView(bool isPortrait);
  bool isFrozen = false;
  engine::Ref<engine::SceneObject> hall;
  engine::Ref<engine::Camera> camera;
  engine::Owned<engine::RenderTexture> picture;
  engine::Ref<VersusEnvironmentCarSetup> m_Vehicles[carCount];
};
