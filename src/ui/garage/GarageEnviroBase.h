#pragma once
#include <cmath>
#include <optional>
#include <string>
#include "engine/core/Callback.h"
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/render/Camera.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

// Base of the small scenes in which the garage shows cars. Each owns its car, its camera and the backdrop around them. The camera
// renders into a texture of the interface, and only when something has changed.
class GarageEnviroBase : public engine::Component {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;

  engine::Ref<engine::Camera> Camera() const { return cam; }
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const { return vehicle; }

  // ---- the car

  // The scene takes ownership of the new car. If the new car looks like the present car, the new car is destroyed, and the present
  // car stays. Null disables the scene.
  virtual void SetCar(engine::Ref<KovraEngine::Vehicles::Vehicle> car);
  // Builds the car synchronously, unless the present one already looks like that. optimize: merges small meshes, which is faster to
  // draw.
  void SetCar(const Descriptor& descriptor, bool optimize);
  void DestroyVehicle();

  // ---- the layers of backdrop and car, which the camera and the lights can select

  // Without a value, the usual layer is used: Layers::Garage for the backdrop, Layers::Vehicle for the car.
  void SetLayer(std::optional<int> backdropLayer, std::optional<int> carLayer);
  virtual void SetVehicleLayer();  // moves the car to its layer

  // ---- the picture

  // Sets the position of the car in the picture: 0 is the centre, 1 the right or upper edge.
  void SetCarOffset(engine::Vector2 offset) {
    carOffset = offset;
    ForceCameraChanged();
  }
  // Has the scene drawn again in the next frames. Has to be called when something in the picture has changed.
  void ForceCameraChanged() { framesToDraw = framesToFollow + smoothingFrames; }
  // True if something in the picture has changed. False if the picture is finished, or only its edges are still being smoothed.
  bool CameraChangedThisFrame() const { return framesToDraw > smoothingFrames; }
  engine::Event<> Drawn;  // the texture has a new picture

  void AtCreation() override;
  void EachFrame() override;  // only animates the fades below
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet

  // Replace the backdrop by one from the folder of backdrops. Then call SetLayer, if a layer is given for the backdrop.
  void LoadBackdrop(const std::string& name, std::optional<int> backdropLayer, std::optional<int> carLayer);
  engine::Routine LoadBackdropAsync(std::string name, std::optional<int> backdropLayer, std::optional<int> carLayer);
  engine::Ref<engine::SceneObject> Backdrop() const { return backdrop; }

  // Fades of a dark pane in front of the camera. duration: s. onComplete: called at the end.
  void FadeOut(bool instantClear, float duration, engine::Callback<> onComplete);  // to black; instantClear: starts from clear
  void FadeIn(bool instantBlack, float duration, engine::Callback<> onComplete);   // to clear; instantBlack: starts from black
  void FadeOutThenIn(float duration, engine::Callback<> onComplete);               // onComplete: called while the pane is black

 protected:
  // ---- the camera
  engine::Ref<engine::Camera> cam;
  engine::Ref<engine::SceneObject> cameraPivot;  // the camera's parent, which turns and moves it
  engine::Vector3 cameraAngle{0};                // degrees; the camera's rotation relative to cameraPivot, without carOffset
  static constexpr float nearPlane = 1.74f;      // distance in m from the camera to the nearest visible point
  engine::Vector2 CarOffset() const { return carOffset; }

  // ---- the car
  void SetUpCar(engine::Ref<KovraEngine::Vehicles::Vehicle> car) const;  // sets up wheels, lights, and the reflection in the floor
  engine::Ref<KovraEngine::Vehicles::Vehicle> vehicle;
  std::optional<int> vehicleLayer;  // until SetLayer is called, the car keeps its own layer
  float carSizeScale = 0;           // m by which the car is longer than usual; the camera stands back by as much

  // ---- can be set by templates
  bool wheelStyling = true;  // turns the front wheels to the right, as in a photograph
  bool showReflections = true;
  bool carLightsEnabled = true;
  float reflectionLightIntensity = .5f;  // brightness of the car's lamps in the floor's reflection

  // Return true if the values, or any of their components, differ by more than the tolerance.
  static bool Differ(engine::Vector3 a, engine::Vector3 b, float tolerance);
  static bool Differ(float a, float b, float tolerance) { return std::abs(a - b) > tolerance; }

 private:
  void UpdateCameraAngle();
  engine::Vector2 carOffset{0};
  static constexpr int framesToFollow = 2;              // parts attached to a car follow it one frame later
  static constexpr int smoothingFrames = 7;             // more frames for a scene at rest, which smooth its edges
  int framesToDraw = framesToFollow + smoothingFrames;  // 0: the picture is finished

  // ---- the backdrop
  void ReplaceBackdrop(engine::Ref<engine::SceneObject> prefab, std::optional<int> backdropLayer, std::optional<int> carLayer);
  engine::Ref<engine::SceneObject> backdrop;

  // ---- the dark pane
  void BeginFade(float alpha, float speed, engine::Callback<> onComplete);
  void ApplyFade();
  float fadeTimer = 0;         // opacity of the pane, from 0 to 1
  float fadeSpeed = 0;         // change of fadeTimer per s
  bool fadeOutThenIn = false;  // the pane disappears again once it is black
  engine::Callback<> fadeComplete;
};
