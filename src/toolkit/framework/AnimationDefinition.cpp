#include "toolkit/framework/AnimationDefinition.h"
#include <map>
#include "engine/core/Assets.h"
#include "engine/core/Value.h"

using engine::Value;

namespace {

const Value& AnimationsFile() {
  static const Value file = engine::ReadJson(engine::ReadAsset("animations.json"));
  return file;
}

// Returns the cached record, created at its first use. Its address never changes.
template <class T> const T& GetCached(const std::string& name, T (*read)(const Value&)) {
  static std::map<std::string, T> cache;
  const auto found = cache.find(name);
  if (found != cache.end()) return found->second;
  if (!AnimationsFile().Has(name)) throw std::invalid_argument("assets/animations.json has no \"" + name + "\"");
  return cache.emplace(name, read(AnimationsFile()[name])).first->second;
}

}  // namespace

// ---- single timings

static AnimationDefinition ReadDefinition(const Value& value) {
  return {
      .curve = engine::ReadCurve(value["curve"]),
      .duration = value["duration"].AsFloat(),
      .delay = value["delay"].AsFloat(),
  };
}

const AnimationDefinition& AnimationDefinition::Get(const std::string& name) { return GetCached(name, &ReadDefinition); }
bool AnimationDefinition::Exists(const std::string& name) { return AnimationsFile()[name].IsMap(); }

void AnimationDefinition::Declare(engine::Declaration& d) {
  FIELD(curve);
  FIELD(duration);
  FIELD(delay);
}

bool ReadField(AnimationDefinition& to, std::string_view name, engine::SceneObject&) {
  if (!AnimationDefinition::Exists(std::string(name))) return false;
  to = AnimationDefinition::Get(std::string(name));
  return true;
}

// ---- lists of timings

static AnimationDefinitionMulticurves ReadMulticurves(const Value& value) {
  AnimationDefinitionMulticurves all;
  for (const Value& entry : value.AsList()) {
    KovraCurve timing = ReadDefinition(entry).ToKovraCurve();
    timing.curveName = entry["name"].AsText();
    all.animations.push_back(std::move(timing));
  }
  return all;
}

const AnimationDefinitionMulticurves& AnimationDefinitionMulticurves::Get(const std::string& name) {
  return GetCached(name, &ReadMulticurves);
}

bool ReadField(AnimationDefinitionMulticurves& to, std::string_view name, engine::SceneObject&) {
  if (!AnimationsFile()[std::string(name)].IsList()) return false;
  to = AnimationDefinitionMulticurves::Get(std::string(name));
  return true;
}
