#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/render/Camera.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

// Base of the small scenes in which the garage shows cars. It owns its car, its camera and the hall around them. The camera draws
// into a picture of the interface, only when something has changed.
class GarageEnviroBase : public engine::Component {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;

  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const { return vehicle; }
  engine::Ref<engine::Camera> Camera() const { return cam; }
  engine::Ref<engine::SceneObject> Backdrop() const { return backdrop; }

  // ---- the car: the scene takes it over. One that looks like the present one goes, and nothing changes; none: the scene rests.
  virtual void SetCar(engine::Ref<KovraEngine::Vehicles::Vehicle> car);
  void SetCar(const Descriptor& look, bool optimize);  // builds it, now
  void DestroyVehicle();

  // ---- what stands around it, by its name in the folder of backdrops
  void LoadBackdrop(const std::string& backdropName, int enviroLayer, int vehicleLayer);
  engine::Routine LoadBackdropAsync(std::string backdropName, int enviroLayer, int vehicleLayer);
  void SetLayer(int enviroLayer, int vehicleLayer);  // -1: the usual one
  virtual void SetVehicleLayer();

  // ---- a dark pane before the camera; the callback comes when it is black, or clear. Seconds
  void FadeOut(bool instantClear, float duration, engine::Callback<> onComplete);
  void FadeIn(bool instantBlack, float duration, engine::Callback<> onComplete);
  void FadeOutThenIn(float duration, engine::Callback<> onComplete);  // called once, in the dark

  // ---- its picture
  // where the car stands in it: 0 the middle, 1 the right or upper edge
  void SetMiddle(engine::Vector2 to) {
    middle = to;
    ForceCameraChanged();
  }
  bool CameraChangedThisFrame() const { return framesToDraw > finerFrames; }
  void ForceCameraChanged() { framesToDraw = framesToFollow + finerFrames; }
  engine::Event<> Drawn;

  void AtCreation() override;
  void EachFrame() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Vector2 Middle() const { return middle; }
  // wheels, lamps, image in the floor
  void Show(engine::Ref<KovraEngine::Vehicles::Vehicle> car, engine::Ref<engine::Camera> to) const;

  // Fingers, as both cameras that can be turned read them.
  static int ActiveTouches();
  static engine::Vector2 FingerPosition();                  // pixels, of the first one that is down
  static float PinchValue();                                // pixels between two of them, negative; 0 with fewer
  static constexpr float pinchScale = 100;                  // degrees of the lens, for a whole screen of them
  static engine::Vector2 DragAngles(engine::Vector2 from);  // degrees by which a pointer has turned the view since it was there

  engine::Ref<engine::Camera> cam;
  engine::Ref<engine::SceneObject> cameraPivot;  // from which it hangs
  engine::Vector3 cameraAngle{0};                // degrees, on its pivot, at which it looks at the car
  bool wheelStyling = true, showReflections = true, carLightsEnabled = true;
  float reflectionLightIntensity = .5f;
  engine::Ref<KovraEngine::Vehicles::Vehicle> vehicle;
  engine::Ref<engine::SceneObject> backdrop;
  int enviroLayer = -1, vehicleLayer = -1;  // -1: not set
  float carSizeScale = 0;                   // m that the camera stands further off a long car

 private:
  void PlaceBackdrop(engine::Ref<engine::SceneObject> made, int enviro, int vehicles);
  void Aim();
  void BeginFade(float alpha, float speed, engine::Callback<> onComplete);
  void ShowFade();
  float fadeSpeed = 0, fadeTimer = 0;  // 1/s; 1 is black
  bool fadeOutThenIn = false;
  engine::Callback<> fadeComplete;
  engine::Vector2 middle{0};
  static constexpr int framesToFollow = 2;  // what hangs on a car follows it a frame later
  static constexpr int finerFrames = 7;     // of a scene at rest: its edges grow smooth
  int framesToDraw = framesToFollow + finerFrames;
};
