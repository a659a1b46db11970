// The colour schemes as resources: "ColorManagement/Schemes/cgScheme_LA@3" is clear daylight in the variation for day 3, and
// "ColorManagement/Schemes/RVR" is the usual scheme at the river.
#include "content/PathParts.h"
#include "content/tracks/AreaInfo.h"
#include "content/tracks/Scheme.h"
#include "engine/core/Transform.h"
#include "engine/render/Light.h"
#include "engine/render/Material.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/ColorGradeScheme.h"
#include "game/race/session/GameEngine.h"

namespace content {

static Color LightToSrgb(Vector3 light) {
  const Vector3 color = glm::pow(light, Vector3(1 / 2.2f));
  return {color.x, color.y, color.z};
}

// ---- schemes for races and for the shaders

static void SetSky(const Scheme& scheme, ShaderValues& sky) {
  sky.SetColor("_SkyHigh", LightToSrgb(scheme.skyHigh));
  sky.SetColor("_SkyLow", LightToSrgb(scheme.skyLow));
  sky.SetColor("_SunHaze", LightToSrgb(scheme.sunHaze));
  sky.SetFloat("_Clouds", scheme.clouds);
  sky.SetVector("_CloudLay", scheme.cloudTransform);
  sky.SetVector("_CloudRim", scheme.cloudThresholds);
  sky.SetFloat("_LitWindows", scheme.litWindows);
  sky.SetFloat("_Wet", scheme.wet);
  sky.SetFloat("_SnowOnRoad", scheme.snowOnRoad);
}

// Converts a scheme to a ColorGradeScheme, which races read. In some fields, its units and names differ.
static Owned<SceneObject> MakeColorGrade(std::string name, const Scheme& scheme) {
  Owned<SceneObject> root = SceneObject::CreateTemplate(std::move(name));
  ColorGradeScheme& grade = *root->Add<ColorGradeScheme>();

  // The sun
  grade.lightDirection = SceneObject::Create("lightDirection", root.get())->Transform();
  grade.lightDirection->SetForward(-scheme.sunDirection);
  const float brightness = std::max({scheme.sunColor.x, scheme.sunColor.y, scheme.sunColor.z, 1e-4f});
  grade.lightColorShift = LightToSrgb(scheme.sunColor / brightness);
  grade.lightColorShiftPower = 1;
  grade.GlobalDiffuse = brightness / Magnitude(Vector3One);  // the renderer multiplies it by the length of the vector (1, 1, 1)
  grade.shadowStrength = scheme.shadows;

  // The light in the shade
  grade.AmbientColor = LightToSrgb(scheme.ambientUp);
  grade.GlobalAmbience = 1;
  grade.shadowColorShift = LightToSrgb(scheme.ambientDown);  // light from below, in spite of the name
  grade.shadowColorShiftPower = 1;

  // The air
  grade.HazeLight = 1;
  grade.FogDensity = scheme.fogDensity;
  grade.FogMax = scheme.maxFog;
  grade.FogStart = scheme.fogStart;
  grade.FogLumaGate = 4;  // only very bright lights shine through the fog

  // The picture
  grade.GlobalExposure = std::log2(scheme.exposure);
  grade.PostSaturation = scheme.saturation / 2;  // .5 is neutral in a ColorGradeScheme
  grade.PostContrast = scheme.contrast / 2;
  grade.carDiffuseBoost = scheme.carPaint;
  return root;
}

void SetScheme(const Scheme& scheme, Light& sun, ShaderValues& sky) {
  const Owned<SceneObject> gradeObject = MakeColorGrade("shown", scheme);
  gradeObject->Get<ColorGradeScheme>()->ApplySettings();
  ShaderGlobals().SetFloat("_EngineGrade", 1);  // share of the scheme's colours in the picture
  sun.object->Transform()->SetForward(-scheme.sunDirection);
  SetSky(scheme, sky);
}

// ---- schemes by their names

// Returns the hour for which a race's weather stands, such as "cgScheme_LADusk".
static Hour HourOf(const std::string& weather) {
  using enum COLORGRADE_ENVIRONMENT;
  static const std::map<COLORGRADE_ENVIRONMENT, Hour> hours{
      {cgScheme_garage, Hour::Showroom},
      {cgScheme_LA, Hour::Day},
      {cgScheme_cuba, Hour::Tropics},
      {cgScheme_siberia, Hour::Snow},
      {cgScheme_tokyo, Hour::Night},
      {cgScheme_siberiaB, Hour::Twilight},
      {cgScheme_LADusk, Hour::Dusk},
      {cgScheme_LAOvercast, Hour::Rain},
      {cgScheme_LASmog, Hour::Smog},
      {cgScheme_SIOvercast, Hour::Snowfall},
      {cgScheme_SIDay, Hour::Frost},
      {cgScheme_SITunnel, Hour::Tunnel},
  };
  const auto environment = EnumNames<COLORGRADE_ENVIRONMENT>::Find(weather);
  if (!environment || !hours.contains(*environment)) throw std::invalid_argument("unknown colour scheme: " + weather);
  return hours.at(*environment);
}

// Returns a scheme by its name: an hour, such as "cgScheme_LADusk", or the code of an area, such as "RVR", for its usual scheme.
static Scheme UsualSchemeNamed(const std::string& name) {
  for (const AreaInfo& info : Areas())
    if (name == info.code) return SchemeOf(info.area, UsualHour(info.area));

  // The hour's scheme applies to all areas. It is that of the river, or of a bunker below ground.
  const Hour hour = HourOf(name);
  return SchemeOf(hour == Hour::Tunnel ? Area::Bunker : Area::River, hour);
}

// Returns the scheme of a resource. "@" and a number at the end of its name select the day.
static Scheme SchemeAt(const std::string& path) {
  const auto [name, day] = SplitAt(BaseName(path), '@');
  const Scheme usual = UsualSchemeNamed(name);
  return day.empty() ? usual : OnDay(usual, std::stoi(day));
}

static const ResourceMaker skies("ColorManagement/Skies/*", [](const std::string& path) {
  Owned<Material> sky = Material::Create("Sky");
  SetSky(SchemeAt(path), *sky);
  return sky;
});

static const ResourceMaker schemes("ColorManagement/Schemes/*", [](const std::string& path) {
  const std::string name = BaseName(path);
  Owned<SceneObject> gradeObject = MakeColorGrade(name, SchemeAt(path));
  ColorGradeScheme& grade = *gradeObject->Get<ColorGradeScheme>();
  grade.skyBoxMaterial = Resources::Load<Material>("ColorManagement/Skies/" + name);
  grade.puddleTexture = Resources::Load<Texture>("ColorManagement/Puddles");
  return gradeObject;
});

Ref<ColorGradeScheme> UsualScheme(Area area) {
  return Resources::Load<ColorGradeScheme>(std::string("ColorManagement/Schemes/") + CodeOf(area));
}

Ref<ColorGradeScheme> OnDay(Ref<ColorGradeScheme> usual, int day) {
  if (day == 0) return usual;
  return Resources::Load<ColorGradeScheme>("ColorManagement/Schemes/" + usual->object->name + "@" + std::to_string(day));
}

}  // namespace content
