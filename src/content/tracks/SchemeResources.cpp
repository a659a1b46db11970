// The colour schemes as resources: "ColorManagement/Schemes/cgScheme_LA@3" is clear daylight in the variation for day 3, and
// "ColorManagement/Schemes/RVR" is the usual scheme at the river.
#include "content/PathParts.h"
#include "content/tracks/PieceNames.h"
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
  const Vector3 c = glm::pow(light, Vector3(1 / 2.2f));
  return {c.x, c.y, c.z};
}

static void SetSky(const Scheme& from, ShaderValues& sky) {
  sky.SetColor("_SkyHigh", LightToSrgb(from.skyHigh));
  sky.SetColor("_SkyLow", LightToSrgb(from.skyLow));
  sky.SetColor("_SunHaze", LightToSrgb(from.sunHaze));
  sky.SetFloat("_Clouds", from.clouds);
  sky.SetVector("_CloudLay", from.cloudTransform);
  sky.SetVector("_CloudRim", from.cloudThresholds);
  sky.SetFloat("_LitWindows", from.litWindows);
  sky.SetFloat("_Wet", from.wet);
  sky.SetFloat("_SnowOnRoad", from.snowOnRoad);
}

static Owned<SceneObject> MakeScheme(std::string name, const Scheme& from) {
  Owned<SceneObject> root = SceneObject::CreateTemplate(std::move(name));
  ColorGradeScheme& to = *root->Add<ColorGradeScheme>();
  to.lightDirection = SceneObject::Create("lightDirection", root.get())->Transform();
  to.lightDirection->SetForward(-from.sunDirection);
  const float strongest = std::max({from.sunColor.x, from.sunColor.y, from.sunColor.z, 1e-4f});
  to.lightColorShift = LightToSrgb(from.sunColor / strongest);
  to.lightColorShiftPower = 1;
  to.GlobalDiffuse = strongest / Magnitude(Vector3One);  // the renderer multiplies it by the length of the vector (1, 1, 1)
  to.AmbientColor = LightToSrgb(from.ambientUp);
  to.GlobalAmbience = 1;
  to.shadowColorShift = LightToSrgb(from.ambientDown);  // light from below, in spite of the name
  to.shadowColorShiftPower = 1;
  to.HazeLight = 1;
  to.shadowStrength = from.shadows;
  to.FogDensity = from.fogDensity;
  to.FogMax = from.maxFog;
  to.FogStart = from.fogStart;
  to.FogLumaGate = 4;  // only very bright lights shine through the fog
  to.GlobalExposure = std::log2(from.exposure);
  to.PostSaturation = from.saturation / 2;  // .5 is neutral in a ColorGradeScheme
  to.PostContrast = from.contrast / 2;
  to.LowClampColor = Color::Hex(from.dark.color, from.dark.strength);
  to.HighClampColor = Color::Hex(from.bright.color, from.bright.strength);
  to.globalShadowGradeMultiplier = 1;
  to.globalHighlightGradeMultiplier = 1;
  to.carDiffuseBoost = from.carPaint;
  return root;
}

void SetScheme(const Scheme& scheme, Light& sun, ShaderValues& sky) {
  const Owned<SceneObject> schemeObject = MakeScheme("shown", scheme);
  schemeObject->Get<ColorGradeScheme>()->ApplySettings();
  ShaderGlobals().SetFloat("_EngineGrade", 1);  // share of the scheme's colours in the picture
  sun.object->Transform()->SetForward(-scheme.sunDirection);
  SetSky(scheme, sky);
}

Ref<ColorGradeScheme> UsualScheme(Area area) {
  return Resources::Load<ColorGradeScheme>(std::string("ColorManagement/Schemes/") + CodeOf(area));
}

static Hour HourOf(COLORGRADE_ENVIRONMENT environment) {
  using enum COLORGRADE_ENVIRONMENT;
  static const std::map<COLORGRADE_ENVIRONMENT, Hour> hours{{cgScheme_garage, Hour::Showroom}, {cgScheme_LA, Hour::Day},
      {cgScheme_cuba, Hour::Tropics}, {cgScheme_siberia, Hour::Snow}, {cgScheme_tokyo, Hour::Night},
      {cgScheme_siberiaB, Hour::Twilight}, {cgScheme_LADusk, Hour::Dusk}, {cgScheme_LAOvercast, Hour::Rain},
      {cgScheme_LASmog, Hour::Smog}, {cgScheme_SIOvercast, Hour::Snowfall}, {cgScheme_SIDay, Hour::Frost},
      {cgScheme_SITunnel, Hour::Tunnel}};
  return hours.at(environment);
}

Ref<ColorGradeScheme> ResourceOnDay(Ref<ColorGradeScheme> usual, int day) {
  if (day == 0) return usual;
  return Resources::Load<ColorGradeScheme>("ColorManagement/Schemes/" + usual->object->name + "@" + std::to_string(day));
}

// Returns a scheme by its name: an hour, such as "cgScheme_LADusk", or the code of an area, such as "RVR", for its usual scheme.
static Scheme UsualSchemeNamed(const std::string& name) {
  for (const AreaInfo& info : Areas())
    if (name == info.code) return SchemeOf(info.area, UsualHour(info.area));
  const auto environment = EnumNames<COLORGRADE_ENVIRONMENT>::Find(name);
  if (!environment || *environment == COLORGRADE_ENVIRONMENT::None || *environment == COLORGRADE_ENVIRONMENT::MAX)
    throw std::invalid_argument("unknown colour scheme: " + name);
  // Outside of tunnels, these names only stand for an hour. SchemeOf also needs an area: the river, for which it adjusts nothing.
  const Area area = *environment == COLORGRADE_ENVIRONMENT::cgScheme_SITunnel ? Area::Bunker : Area::River;
  return SchemeOf(area, HourOf(*environment));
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
  Owned<SceneObject> schemeObject = MakeScheme(name, SchemeAt(path));
  ColorGradeScheme& scheme = *schemeObject->Get<ColorGradeScheme>();
  scheme.skyBoxMaterial = Resources::Load<Material>("ColorManagement/Skies/" + name);
  scheme.puddleTexture = Resources::Load<Texture>("ColorManagement/Puddles");
  return schemeObject;
});

}  // namespace content
