#include "toolkit/framework/AnimationDefinition.h"
#include "engine/core/Assets.h"
#include "engine/core/Value.h"

using engine::Value;

void KovraCurve::Declare(engine::Declaration& d) {
  FIELD(curveName);
  FIELD(curve);
  FIELD(duration);
  FIELD(delay);
}
void AnimationDefinition::Declare(engine::Declaration& d) {
  FIELD(curve);
  FIELD(duration);
  FIELD(delay);
}
void XYCurves::Declare(engine::Declaration& d) {
  FIELD(X);
  FIELD(Y);
}

namespace {

KovraCurve ReadTiming(const Value& value) {
  return {value["name"].AsText(), engine::ReadCurve(value["curve"]), value["duration"].AsFloat(), value["delay"].AsFloat()};
}

const Value& AnimationsFile() {
  static const Value file = engine::ReadJson(engine::ReadAsset("animations.json"));
  return file;
}

// Returns the cached record, created at its first use. Its address never changes.
template <class T, class Make> const T& GetCached(const std::string& name, Make make) {
  static std::map<std::string, T> cache;
  auto found = cache.find(name);
  if (found != cache.end()) return found->second;
  if (!AnimationsFile().Has(name)) throw std::invalid_argument("assets/animations.json has no \"" + name + "\"");
  return cache.emplace(name, make(AnimationsFile()[name])).first->second;
}

}  // namespace

bool AnimationDefinition::Exists(const std::string& name) { return AnimationsFile()[name].IsMap(); }

const AnimationDefinition& AnimationDefinition::Get(const std::string& name) {
  return GetCached<AnimationDefinition>(name, [](const Value& value) {
    const KovraCurve timing = ReadTiming(value);
    return AnimationDefinition{timing.curve, timing.duration, timing.delay};
  });
}

const AnimationDefinitionMulticurves& AnimationDefinitionMulticurves::Get(const std::string& name) {
  return GetCached<AnimationDefinitionMulticurves>(name, [](const Value& value) {
    AnimationDefinitionMulticurves all;
    for (const Value& entry : value.AsList()) all.animations.push_back(ReadTiming(entry));
    return all;
  });
}

bool ReadField(AnimationDefinition& to, std::string_view name, engine::SceneObject&) {
  if (!AnimationDefinition::Exists(std::string(name))) return false;
  to = AnimationDefinition::Get(std::string(name));
  return true;
}
bool ReadField(AnimationDefinitionMulticurves& to, std::string_view name, engine::SceneObject&) {
  if (!AnimationsFile()[std::string(name)].IsList()) return false;
  to = AnimationDefinitionMulticurves::Get(std::string(name));
  return true;
}
