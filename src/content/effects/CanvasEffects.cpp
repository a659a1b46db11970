// Particles for the interface. In a template, an object with a particle system selects its effect:
//
//     "CanvasEffect": { "effect": "boostSparks" }
//
// Particles fly along the z axis of this object; turn it with "rotation": "-90, 0, 0" to let them rise.
#include "content/effects/Effects.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

namespace content {
namespace {

// Lengths are in units of the interface where ParticleSettings says metres. The lines of an effect list when particles start, how
// they move, and how they look during their life (EffectLists.h explains these lists of numbers).
// clang-format off
const std::map<std::string, ParticleSettings, std::less<>> effects{
  // Sparks at the tip of the boost bar, while a boost empties it
  {"boostSparks", {
    .rate = 90, .loops = true, .life = {.2f, .5f}, .size = {5, 13},
    .speed = {90, 320}, .spread = 42, .volume = Vector3(2, 9, 0), .gravity = 260, .drag = 1,
    .sizes = {{0, 1}, {1, .2f}}, .alphas = {{0, 1}, {.6f, .9f}, {1, 0}}, .tints = {{0, 0xFFF6C0}, {.3f, 0xFFDA00}, {1, 0xFF6A00}},
  }},
  // A flash at the tip of the boost bar when a boost begins
  {"boostFlash", {
    .life = .22f, .size = 150,
    .sizes = {{0, .4f}, {1, 1}}, .alphas = {{0, .8f}, {1, 0}}, .tints = {{0, 0xFFF2B0}},
  }},
  // Flames around the icon of the fury mode
  {"furyFlames", {
    .rate = 46, .loops = true, .life = {.35f, .7f}, .size = {14, 34},
    .speed = {40, 120}, .spread = 24, .volume = Vector3(6, 3, 0), .gravity = -120,
    .sizes = {{0, .7f}, {.3f, 1}, {1, .1f}}, .alphas = {{0, .8f}, {.5f, .6f}, {1, 0}},
    .tints = {{0, 0xFFE060}, {.35f, 0xFF8A00}, {1, 0xF40446}},
  }},
  // A flash behind the fury mode's icon, when the mode begins or reaches its next level
  {"furyBurst", {
    .life = {.4f, .7f}, .size = {120, 210},
    .sizes = {{0, .3f}, {1, 1}}, .alphas = {{0, .7f}, {1, 0}}, .tints = {{0, 0xFFC030}},
  }},
  // Embers on the edge of the cloth that covers the car of a community event
  {"embers", {
    .rate = 16, .loops = true, .playsOnEnable = true, .life = {1.4f, 2.8f}, .size = {5, 12},
    .speed = {30, 110}, .spread = 30, .volume = Vector3(4, 0, 260), .drag = .3f,
    .alphas = {{0, 0}, {.15f, 1}, {.6f, .8f}, {1, 0}}, .tints = {{0, 0xFFF2B0}, {.4f, 0xFFB020}, {1, 0xFF5A10}},
  }},
  // A burst of embers on the cloth's edge, whenever the players' contributions uncover more of the car
  {"emberBurst", {
    .bursts = {{0, 14, 22}}, .life = {.6f, 1.3f}, .size = {6, 16},
    .speed = {120, 360}, .spread = 70, .volume = Vector3(4, 0, 260), .gravity = 160, .drag = 1,
    .alphas = {{0, 1}, {.6f, .9f}, {1, 0}}, .tints = {{0, 0xFFF6C0}, {.3f, 0xFFDA00}, {1, 0xFF6A00}},
  }},
  // Sparks behind the words that rate a start, and around the league's badge in VersusPopup
  {"launchSparks", {
    .bursts = {{0, 50, 70}}, .life = {.5f, 1.1f}, .size = {6, 20},
    .speed = {180, 620}, .spread = 180, .volume = Vector3(160, 10, 0), .gravity = 420, .drag = .8f,
    .alphas = {{0, 1}, {.6f, 1}, {1, 0}}, .tints = {{0, 0xFFF6C0}, {.3f, 0xFFDA00}, {1, 0xFF8A00}},
  }},
  // Sparks around a purchase or a prize
  {"gainSparks", {
    .bursts = {{0, 40, 55}}, .playsOnEnable = true, .life = {.45f, .9f}, .size = {6, 18},
    .speed = {160, 520}, .spread = 180, .volume = Vector3(80, 60, 0), .gravity = 300, .drag = 1.5f,
    .alphas = {{0, 1}, {.6f, 1}, {1, 0}}, .tints = {{0, 0xFFFFFF}, {.3f, 0xFFE060}, {1, 0xFF8A00}},
  }},
  // Glints on the rewards in an event's list of races
  {"glints", {
    .rate = 11, .loops = true, .playsOnEnable = true, .life = {.7f, 1.5f}, .size = {8, 22},
    .speed = {10, 50}, .spread = 180, .volume = Vector3(170, 120, 0), .gravity = -50,
    .sizes = {{0, .2f}, {.3f, 1}, {1, .3f}}, .alphas = {{0, 0}, {.25f, 1}, {.6f, .8f}, {1, 0}},
    .tints = {{0, 0xFFFFFF}, {.4f, 0xFFE98A}, {1, 0xFFB020}},
  }},
};
// clang-format on

// Gives the particle system of the same object the settings of an effect.
class CanvasEffect : public Component {
 public:
  void AtLoaded() override {
    ParticleSettings& settings = object->Get<ParticleSystem>()->settings;
    settings = effects.at(effect);
    settings.space = ParticleSpace::Local;  // moves with its panel
  }
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(effect);
  }

 private:
  std::string effect;
};
REGISTER(CanvasEffect);

}  // namespace
}  // namespace content
