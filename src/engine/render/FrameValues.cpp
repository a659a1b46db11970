#include "engine/render/FrameValues.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Shader.h"

namespace engine {

Vector3 LinearLight(Vector3 shown) {
  auto channel = [](float c) { return c > 0 ? std::pow(c, 2.2f) : c; };
  return {channel(shown.x), channel(shown.y), channel(shown.z)};
}
static Vector3 LinearLight(Color c) { return LinearLight(Vector3(c.r, c.g, c.b)); }

// Selects the lamps that are brightest at the camera, within 300 m of their range.
static void SetLamps(FrameValues& frame, const Camera& camera) {
  struct Candidate {
    Light* light;
    float weight;
  };
  static std::vector<Candidate> candidates;
  candidates.clear();
  for (Light* light : Light::Running()) {
    if (light->kind == Light::Kind::Sun || light->intensity <= 0 || !(light->cullingMask & camera.cullingMask)) continue;
    const float distance = Distance(light->object->Transform()->Position(), frame.eye);
    if (distance < 300 + light->range) candidates.push_back({light, light->intensity * light->range / (distance + 10)});
  }
  const size_t count = std::min(candidates.size(), size_t(maxLights));
  std::partial_sort(candidates.begin(), candidates.begin() + ptrdiff_t(count), candidates.end(),
      [](const Candidate& a, const Candidate& b) { return a.weight > b.weight; });
  frame.lightCount = float(count);
  for (size_t i = 0; i < count; ++i) {
    Light& light = *candidates[i].light;
    frame.lightPositions[i] = Vector4(light.object->Transform()->Position(), light.range);
    frame.lightColors[i] = Vector4(LinearLight(light.color) * light.intensity, 0);
    frame.lightDirections[i] = Vector4(light.kind == Light::Kind::Beam ? light.object->Transform()->Forward() : Vector3(0), 0);
  }
}

// Values of the sky: from the camera's material, else the global ones, else the shader's defaults.
class SkyValues {
 public:
  explicit SkyValues(const Camera& camera) {
    Ref<Skybox> box = camera.object->Get<Skybox>();
    if (box && box->IsEnabled()) material = box->material;
  }
  Vector3 Light(PropertyId id) const {
    const ShaderValues::Value* value = Find(id);
    if (!value) return Vector3(0);
    const Vector3 light(value->numbers);
    return value->kind == ShaderValues::Value::SrgbColor ? LinearLight(light) : light;
  }
  float Number(PropertyId id) const { return Numbers(id).x; }
  Vector4 Numbers(PropertyId id) const {
    const ShaderValues::Value* value = Find(id);
    return value ? value->numbers : Vector4(0);
  }

 private:
  const ShaderValues::Value* Find(PropertyId id) const {
    const ShaderValues::Value* value = material ? material->Find(id.number) : nullptr;
    if (!value) value = ShaderGlobals().Find(id.number);
    if (value) return value;
    static const Ref<Shader> sky = Shader::Find("Sky");
    return sky ? sky->DefaultOf(id.number) : nullptr;
  }
  Ref<Material> material;
};

// A tone of the colour scheme: its colour and strength.
static Vector4 Tone(PropertyId color, PropertyId strength) {
  const Color c = ShaderGlobals().GetColor(color);
  static const PropertyId grade = "_EngineGrade";
  return Vector4(LinearLight(c), c.a * ShaderGlobals().GetFloat(strength) * ShaderGlobals().GetFloat(grade));
}

// Values that the shaders would otherwise compute for each pixel.
static void SetTones(FrameValues& frame) {
  static const PropertyId dark = "_ColorDark", darkStrength = "_GlobalShadowGradePowerMultiplier", darkEnd = "_LowGradeThreshhold",
                          bright = "_ColorLight", brightStrength = "_GlobalHighlightGradePowerMultiplier",
                          brightBegin = "_HighGradeThreshhold", contrast = "_GlobalContrast", car = "_CarY";
  const GlobalValues& g = ShaderGlobals();
  frame.darkTone = Tone(dark, darkStrength);
  frame.brightTone = Tone(bright, brightStrength);
  frame.toneLimits = {1 / std::max(g.GetFloat(darkEnd), 1e-3f), g.GetFloat(brightBegin)};
  frame.contrast = 1 + g.GetFloat(contrast);
  frame.fogFloor = g.Find(car.number) ? std::min(frame.eye.y, g.GetFloat(car)) : frame.eye.y;
}

// Returns the sun, if any.
static const Light* SetSun(FrameValues& frame, const Camera& camera) {
  Light* sun = nullptr;
  for (Light* light : Light::Running())
    if (light->kind == Light::Kind::Sun && light->cullingMask & camera.cullingMask) sun = light;
  frame.sunDirection = sun ? -sun->object->Transform()->Forward() : Normalized(Vector3(0.4f, 0.7f, -0.6f));
  frame.sunColor = sun ? LinearLight(sun->color) * sun->intensity : Vector3(0);
  frame.shadowStrength = sun ? sun->shadowStrength : 0;
  frame.shadowBias = sun ? Vector2(sun->shadowBias, sun->shadowNormalBias) : Vector2(0);
  return sun;
}

static void SetSky(FrameValues& frame, const Camera& camera) {
  static const PropertyId skyHigh = "_SkyHigh", skyLow = "_SkyLow", sunHaze = "_SunHaze", clouds = "_Clouds",
                          cloudTransform = "_CloudLay", cloudThresholds = "_CloudRim", litWindows = "_LitWindows", wet = "_Wet",
                          hallFloor = "_HallFloor", hallHeight = "_HallHeight";
  const SkyValues sky(camera);
  frame.skyHigh = sky.Light(skyHigh);
  frame.skyLow = sky.Light(skyLow);
  frame.sunHaze = sky.Light(sunHaze);
  frame.clouds = sky.Number(clouds);
  frame.cloudTransform = sky.Numbers(cloudTransform);
  frame.cloudThresholds = sky.Numbers(cloudThresholds);
  frame.litWindows = sky.Number(litWindows);
  frame.wet = sky.Number(wet);
  frame.hall = {sky.Number(hallFloor), sky.Number(hallHeight)};
}

// Without a colour scheme: neutral light and no fog.
static void SetNeutralLight(FrameValues& frame) {
  frame.ambientUp = Vector3(0.3f, 0.36f, 0.45f);
  frame.ambientDown = Vector3(0.2f, 0.18f, 0.16f);
  frame.fogDensity = 0;
  frame.maxFog = 0;
  frame.fogStart = 0;
  frame.fogLumaGate = 100;
}

// The scheme tints the sun, and also the light from below, where shade is deepest.
static void SetSchemeLight(FrameValues& frame) {
  static const PropertyId diffuse = "_GlobalDiffuse", ambience = "_GlobalAmbience", ambient = "_AmbientColor",
                          shift = "_AmbientShift", sunShift = "_LightColorShift", sunPower = "_LightColorShiftPower",
                          shadeShift = "_ShadowColorShift", shadePower = "_ShadowColorShiftPower";
  const GlobalValues& g = ShaderGlobals();
  frame.sunColor =
      LerpUnclamped(frame.sunColor, LinearLight(g.GetColor(sunShift)) * Magnitude(frame.sunColor), g.GetFloat(sunPower)) *
      g.GetFloat(diffuse);
  const Vector3 ambientLight = LinearLight(g.GetColor(ambient)) * g.GetFloat(ambience);
  const Vector3 shadeLight = LinearLight(g.GetColor(shadeShift)) * g.GetFloat(ambience);
  frame.ambientUp = ambientLight * (1 + g.GetFloat(shift));
  frame.ambientDown = LerpUnclamped(ambientLight * 0.5f, shadeLight, g.GetFloat(shadePower)) * (1 - g.GetFloat(shift));
}

static void SetFog(FrameValues& frame, const Camera& camera) {
  static const PropertyId color = "_FogColor", haze = "_HazeLight", density = "_FogDensity", max = "_FogMax", start = "_FogStart",
                          distanceOffset = "_FogDistModification", gate = "_FogLumaGate";
  const GlobalValues& g = ShaderGlobals();
  const Color fogColor = g.GetColor(color);  // blended over the sky's by its alpha
  frame.skyLow = Lerp(frame.skyLow, LinearLight(fogColor), fogColor.a);
  frame.sunHaze *= g.GetFloat(haze) * (1 - fogColor.a);
  frame.fogDensity = g.GetFloat(density);
  frame.maxFog = g.GetFloat(max);
  frame.fogLumaGate = g.GetFloat(gate);
  frame.fogStart = g.GetFloat(start) + g.GetFloat(distanceOffset);
  // With a long lens, one would otherwise see little but fog.
  frame.fogDensity *= std::sqrt(std::min(2 * std::tan(camera.fieldOfView / 2 * Deg2Rad), 1.f));
}

void SetLighting(FrameValues& frame, const Camera& camera) {
  static const PropertyId grade = "_EngineGrade", shadows = "_ShadowStrength";
  const Light* sun = SetSun(frame, camera);
  SetLamps(frame, camera);
  SetSky(frame, camera);
  SetTones(frame);
  if (ShaderGlobals().GetFloat(grade) == 0) return SetNeutralLight(frame);
  SetSchemeLight(frame);
  SetFog(frame, camera);
  if (sun && ShaderGlobals().Find(shadows.number)) frame.shadowStrength = ShaderGlobals().GetFloat(shadows);
}

}  // namespace engine
