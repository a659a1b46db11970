#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"

// Timings of animations, shared by widgets, popups and the HUD. They are in assets/animations.json. Durations and delays are in
// seconds; a curve maps the elapsed fraction of the duration to the progress, which can swing beyond 0 and 1.

// One timing in an AnimationDefinitionMulticurves.
struct KovraCurve {
  std::string curveName;  // its meaning, for people who read animations.json
  engine::Curve curve;
  float duration = 0;
  float delay = 0;
};

// A single timing. A template refers to one in animations.json by name, or gives the three values.
struct AnimationDefinition {
  engine::Curve curve;
  float duration = .2f;
  float delay = 0;
  KovraCurve ToKovraCurve() const { return {.curveName = "", .curve = curve, .duration = duration, .delay = delay}; }

  static const AnimationDefinition& Get(const std::string& name);  // throws std::invalid_argument if there is none
  static bool Exists(const std::string& name);

  void Declare(engine::Declaration& d);
};

// Several timings that belong together. Each user defines the meaning of the entries: in a ProgressBar, the first is the timing of
// the value, the second that of bounces.
struct AnimationDefinitionMulticurves {
  std::vector<KovraCurve> animations;
  static const AnimationDefinitionMulticurves& Get(const std::string& name);  // throws std::invalid_argument if there is none
};

// Called for a field that a template sets to a name. Return false if animations.json has no such timing.
bool ReadField(AnimationDefinition& to, std::string_view name, engine::SceneObject&);
bool ReadField(AnimationDefinitionMulticurves& to, std::string_view name, engine::SceneObject&);

// ---- not used by the game yet

struct XYCurves {  // a curve for each axis
  engine::Curve X = engine::Curve::Ease(0, 0, 1, 1);
  engine::Curve Y = engine::Curve::Ease(0, 0, 1, 1);
};
