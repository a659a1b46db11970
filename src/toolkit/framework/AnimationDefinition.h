#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"

// Animation timings shared by widgets, popups and the HUD. Durations and delays are in seconds; a curve maps the elapsed fraction
// of the duration to the progress, both from 0 to 1.

// One timing in an AnimationDefinitionMulticurves.
struct KovraCurve {
  std::string curveName;  // name of the curve, only for people who read animations.json
  engine::Curve curve;
  float duration = 0;
  float delay = 0;
  void Declare(engine::Declaration& d);
};

// A single timing. The shared ones are in assets/animations.json; a template refers to one of them by name, or gives the three
// values.
struct AnimationDefinition {
  engine::Curve curve;
  float duration = .2f;
  float delay = 0;
  KovraCurve ToKovraCurve() const { return {"", curve, duration, delay}; }
  void Declare(engine::Declaration& d);

  static const AnimationDefinition& Get(const std::string& name);  // throws std::invalid_argument if there is none
  static bool Exists(const std::string& name);
};
// Sets a field to the shared animation that a template names. Returns false if there is none with this name.
bool ReadField(AnimationDefinition& to, std::string_view name, engine::SceneObject&);

// Several timings that belong together. Each user defines the meaning of the entries: in a ProgressBar, the first is the timing of
// the value, the second that of bounces.
struct AnimationDefinitionMulticurves {
  std::vector<KovraCurve> animations;
  static const AnimationDefinitionMulticurves& Get(const std::string& name);
};
bool ReadField(AnimationDefinitionMulticurves& to, std::string_view name, engine::SceneObject&);

// A curve for each axis. Not used by the game yet.
struct XYCurves {
  engine::Curve X = engine::Curve::Ease(0, 0, 1, 1);
  engine::Curve Y = engine::Curve::Ease(0, 0, 1, 1);
  void Declare(engine::Declaration& d);
};
