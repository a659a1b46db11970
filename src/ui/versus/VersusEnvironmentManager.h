#pragma once
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Camera.h"

class VersusEnvironmentCarSetup;

// The hall in which the cars of a versus race meet, behind the page of the search. Place 0 is the player's, the next ones are
// the rivals'; the cars drive in. On a wide screen they stand side by side, upright the rivals one above the other.
class VersusEnvironmentManager : public engine::RectPart {
 public:
  engine::Routine BindVehicleAsync(int index, std::string descriptor);  // one that can't be built leaves the place empty
  void PlayVehicleReveal(int index);                                    // it drives in
  void PlayCameraPan();
  void ResetCarPositions(bool isPortrait);  // the device was turned: all stand where they would have come to
  void KeepPicture();                       // as it is now: a race that loads brings its own light
  void DestroyVehicles();
  float GetHeightBelow(int index) const;  // of the edge on which the car stands, as a share of the picture

  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;

 private:
  static constexpr int places = 4;
  engine::Ref<VersusEnvironmentCarSetup> Place(int index) const;  // none: there is no such place, or no hall
  void SetPlaces(bool isPortrait);
  void SetView(bool isPortrait);
  engine::Ref<engine::SceneObject> hall;
  engine::Ref<engine::Camera> camera;
  engine::Owned<engine::RenderTexture> picture;
  engine::Ref<VersusEnvironmentCarSetup> m_Vehicles[places];
};
