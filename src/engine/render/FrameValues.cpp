#include "engine/render/FrameValues.h"
#include "engine/core/Frame.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Shader.h"

namespace engine {

Vector3 LinearLight(Vector3 shown) {
  constexpr float gamma = 2.2f;  // of usual screens
  const auto channel = [](float c) { return c > 0 ? std::pow(c, gamma) : c; };
  return {channel(shown.x), channel(shown.y), channel(shown.z)};
}

float ShaderTime() {
  constexpr double period = 3600;  // s
  return float(std::fmod(Clock::time, period));
}

struct LampCandidate {
  const Light* lamp;
  float brightness;  // at the camera
};

// Returns the lamps and beams that are brightest at the camera, the brightest first.
static std::vector<LampCandidate> BrightestLamps(const Camera& camera, Vector3 eye) {
  constexpr float maxDistance = 300;  // m, from the edge of a lamp's range
  constexpr float nearDistance = 10;  // m; below it, the distance makes little difference
  std::vector<LampCandidate> candidates;
  for (const Light* light : Light::Running()) {
    const bool isLamp = light->kind != Light::Kind::Sun;
    const bool isSeen = light->cullingMask & camera.cullingMask;
    if (!isLamp || !isSeen || light->intensity <= 0) continue;
    const float distance = Distance(light->object->Transform()->Position(), eye);
    if (distance >= maxDistance + light->range) continue;
    candidates.push_back({.lamp = light, .brightness = light->intensity * light->range / (distance + nearDistance)});
  }

  const size_t count = std::min(candidates.size(), size_t(maxLights));
  std::partial_sort(candidates.begin(), candidates.begin() + ptrdiff_t(count), candidates.end(),
      [](const LampCandidate& a, const LampCandidate& b) { return a.brightness > b.brightness; });
  candidates.resize(count);
  return candidates;
}

static void SetLamps(FrameValues& frame, const Camera& camera) {
  const std::vector<LampCandidate> lamps = BrightestLamps(camera, frame.eye);
  frame.lightCount = float(lamps.size());
  for (size_t i = 0; i < lamps.size(); ++i) {
    const Light& lamp = *lamps[i].lamp;
    const Transform& transform = *lamp.object->Transform();
    frame.lightPositions[i] = Vector4(transform.Position(), lamp.range);
    frame.lightColors[i] = Vector4(LinearLight(lamp.color) * lamp.intensity, 0);
    frame.lightDirections[i] = Vector4(lamp.kind == Light::Kind::Beam ? transform.Forward() : Vector3(0), 0);
  }
}

// Looks up values of the sky: in the material of the camera's sky, else in the global values, else in the shader's defaults.
class SkyValues {
 public:
  explicit SkyValues(const Camera& camera) {
    Ref<Skybox> box = camera.object->Get<Skybox>();
    if (box && box->IsEnabled()) material = box->material;
  }

  Vector3 LinearColor(PropertyId id) const {
    const ShaderValues::Value* value = Find(id);
    if (!value) return Vector3(0);
    const Vector3 light(value->numbers);
    return value->isSrgb ? LinearLight(light) : light;
  }
  float Number(PropertyId id) const { return Numbers(id).x; }
  Vector4 Numbers(PropertyId id) const {
    const ShaderValues::Value* value = Find(id);
    return value ? value->numbers : Vector4(0);
  }

 private:
  const ShaderValues::Value* Find(PropertyId id) const {
    const ShaderValues::Value* value = material ? material->Find(id) : nullptr;
    if (!value) value = ShaderGlobals().Find(id);
    if (value) return value;
    static const Ref<Shader> sky = Shader::Find("Sky");
    return sky ? sky->DefaultOf(id) : nullptr;
  }

  Ref<Material> material;  // of the camera's sky; may be null
};

// Returns how strongly the colour scheme changes the picture, from 0 to 1. 0: there is no scheme.
static float SchemeShare() {
  static const PropertyId grade = "_EngineGrade";
  return ShaderGlobals().GetFloat(grade);
}

// Returns a tone of the colour scheme: a tint for dark or bright colours, with its strength in w.
static Vector4 Tone(PropertyId color, PropertyId strength) {
  const Color c = ShaderGlobals().GetColor(color);
  return Vector4(LinearLight(c), c.a * ShaderGlobals().GetFloat(strength) * SchemeShare());
}

static void SetTonesAndContrast(FrameValues& frame) {
  static const PropertyId dark = "_ColorDark";
  static const PropertyId darkStrength = "_GlobalShadowGradePowerMultiplier";
  static const PropertyId darkEnd = "_LowGradeThreshhold";  // misspelt in the colour schemes, too
  static const PropertyId bright = "_ColorLight";
  static const PropertyId brightStrength = "_GlobalHighlightGradePowerMultiplier";
  static const PropertyId brightBegin = "_HighGradeThreshhold";
  static const PropertyId contrast = "_GlobalContrast";
  const GlobalValues& g = ShaderGlobals();

  frame.darkTone = Tone(dark, darkStrength);
  frame.brightTone = Tone(bright, brightStrength);
  constexpr float minDarkEnd = 1e-3f;  // avoids a division by 0
  frame.toneLimits = {1 / std::max(g.GetFloat(darkEnd), minDarkEnd), g.GetFloat(brightBegin)};
  frame.contrast = 1 + g.GetFloat(contrast);
}

// Returns the sun that was enabled last, or null if there is none.
static const Light* FindSun(const Camera& camera) {
  const Light* sun = nullptr;
  for (const Light* light : Light::Running())
    if (light->kind == Light::Kind::Sun && light->cullingMask & camera.cullingMask) sun = light;
  return sun;
}

// Sets the sun's direction, colour and shadows. sun: may be null
static void SetSun(FrameValues& frame, const Light* sun) {
  const Vector3 defaultDirection = Normalized(Vector3(0.4f, 0.7f, -0.6f));  // the haze needs a direction even without a sun
  frame.sunDirection = sun ? -sun->object->Transform()->Forward() : defaultDirection;
  frame.sunColor = sun ? LinearLight(sun->color) * sun->intensity : Vector3(0);
  frame.shadowStrength = sun ? sun->shadowStrength : 0;
  frame.shadowBias = sun ? Vector2(sun->shadowBias, sun->shadowNormalBias) : Vector2(0);
}

static void SetSky(FrameValues& frame, const Camera& camera) {
  static const PropertyId skyHigh = "_SkyHigh";
  static const PropertyId skyLow = "_SkyLow";
  static const PropertyId sunHaze = "_SunHaze";
  static const PropertyId clouds = "_Clouds";
  static const PropertyId cloudTransform = "_CloudLay";
  static const PropertyId cloudThresholds = "_CloudRim";
  static const PropertyId litWindows = "_LitWindows";
  static const PropertyId wet = "_Wet";
  static const PropertyId hallFloor = "_HallFloor";
  static const PropertyId hallHeight = "_HallHeight";

  const SkyValues sky(camera);
  frame.skyHigh = sky.LinearColor(skyHigh);
  frame.skyLow = sky.LinearColor(skyLow);
  frame.sunHaze = sky.LinearColor(sunHaze);
  frame.clouds = sky.Number(clouds);
  frame.cloudTransform = sky.Numbers(cloudTransform);
  frame.cloudThresholds = sky.Numbers(cloudThresholds);
  frame.litWindows = sky.Number(litWindows);
  frame.wet = sky.Number(wet);
  frame.hall = {sky.Number(hallFloor), sky.Number(hallHeight)};
}

// Sets neutral light without fog, for scenes without a colour scheme.
static void SetNeutralLight(FrameValues& frame) {
  frame.ambientUp = Vector3(0.3f, 0.36f, 0.45f);
  frame.ambientDown = Vector3(0.2f, 0.18f, 0.16f);
  frame.fogDensity = 0;  // no fog; its other values only have to be valid numbers
  frame.maxFog = 0;
  frame.fogStart = 0;
  frame.fogLumaGate = 100;
}

// Sets the light of the colour scheme. The scheme has a tint for the sun and another for shade, which colours the light from below.
static void SetSchemeLight(FrameValues& frame) {
  static const PropertyId diffuse = "_GlobalDiffuse";
  static const PropertyId ambience = "_GlobalAmbience";
  static const PropertyId ambient = "_AmbientColor";
  static const PropertyId shift = "_AmbientShift";  // strengthens the light from above, and weakens it from below
  static const PropertyId sunShift = "_LightColorShift";
  static const PropertyId sunPower = "_LightColorShiftPower";
  static const PropertyId shadeShift = "_ShadowColorShift";
  static const PropertyId shadePower = "_ShadowColorShiftPower";
  const GlobalValues& g = ShaderGlobals();

  const Vector3 tintedSun = LinearLight(g.GetColor(sunShift)) * Magnitude(frame.sunColor);  // the scheme's colour, equally bright
  frame.sunColor = LerpUnclamped(frame.sunColor, tintedSun, g.GetFloat(sunPower)) * g.GetFloat(diffuse);

  const Vector3 ambientLight = LinearLight(g.GetColor(ambient)) * g.GetFloat(ambience);
  const Vector3 shadeLight = LinearLight(g.GetColor(shadeShift)) * g.GetFloat(ambience);
  frame.ambientUp = ambientLight * (1 + g.GetFloat(shift));
  const Vector3 lightFromBelow = ambientLight * 0.5f;  // the ground reflects only a part
  frame.ambientDown = LerpUnclamped(lightFromBelow, shadeLight, g.GetFloat(shadePower)) * (1 - g.GetFloat(shift));
}

// Fog settles at the height of the player's car, or at that of the camera if it is lower or there is no car.
static void SetFogFloor(FrameValues& frame) {
  static const PropertyId carHeight = "_CarY";  // only set if there is a player's car
  const bool hasCar = ShaderGlobals().Find(carHeight);
  frame.fogFloor = hasCar ? std::min(frame.eye.y, ShaderGlobals().GetFloat(carHeight)) : frame.eye.y;
}

static void SetFog(FrameValues& frame, const Camera& camera) {
  static const PropertyId color = "_FogColor";
  static const PropertyId haze = "_HazeLight";
  static const PropertyId density = "_FogDensity";
  static const PropertyId max = "_FogMax";
  static const PropertyId start = "_FogStart";
  static const PropertyId startOffset = "_FogDistModification";
  static const PropertyId lumaGate = "_FogLumaGate";
  const GlobalValues& g = ShaderGlobals();

  const Color fogColor = g.GetColor(color);  // blended over the sky's by its alpha
  frame.skyLow = Lerp(frame.skyLow, LinearLight(fogColor), fogColor.a);
  frame.sunHaze *= g.GetFloat(haze) * (1 - fogColor.a);
  frame.fogDensity = g.GetFloat(density);
  frame.maxFog = g.GetFloat(max);
  frame.fogLumaGate = g.GetFloat(lumaGate);
  frame.fogStart = g.GetFloat(start) + g.GetFloat(startOffset);

  // A camera that zooms in shows distant objects, which the fog would hide. Below a field of view of 53 degrees, the fog therefore
  // becomes thinner. At 53 degrees, the visible height equals the distance.
  const float visibleHeight = 2 * std::tan(camera.fieldOfView / 2 * Deg2Rad);  // as a share of the distance
  frame.fogDensity *= std::sqrt(std::min(visibleHeight, 1.f));
}

void SetLighting(FrameValues& frame, const Camera& camera) {
  const Light* sun = FindSun(camera);
  SetSun(frame, sun);
  SetLamps(frame, camera);
  SetSky(frame, camera);
  SetTonesAndContrast(frame);
  SetFogFloor(frame);
  if (SchemeShare() == 0) return SetNeutralLight(frame);

  // The colour scheme changes the values of the sun and the sky, so it comes after them.
  SetSchemeLight(frame);
  SetFog(frame, camera);
  static const PropertyId shadows = "_ShadowStrength";
  const bool schemeSetsShadows = sun && ShaderGlobals().Find(shadows);
  if (schemeSetsShadows) frame.shadowStrength = ShaderGlobals().GetFloat(shadows);
}

}  // namespace engine
