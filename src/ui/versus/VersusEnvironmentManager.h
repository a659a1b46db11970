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
  engine::Routine BindVehicleAsync(int index, std::string descriptor);  // if the build fails, the place stays empty
  void PlayVehicleReveal(int index);                                    // the car drives in
  void PlayCameraPan();
  void ResetCarPositions(bool isPortrait);  // after a rotation of the device: moves all cars to the end of their drive-in
  void FreezePicture();                     // keeps the current picture for good, since the loading race changes the lighting
  void DestroyVehicles();
  // Returns at which height of the picture the floor below the car ends, from 0 (lower edge) to 1. There is room for the driver's
  // card below it.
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
