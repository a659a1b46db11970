#include "content/cars/Colours.h"
#include "engine/core/Text.h"

using namespace engine;

namespace content {

struct Word {
  const char* word;
  uint32_t colour;
};

// The first that is found counts, so the special ones stand before those that they contain.
static constexpr Word words[] = {{"mercedesgreen", 0x8CC81E}, {"mercedesjupiter", 0xB4201E}, {"deepbluepearl", 0x14307C},
    {"gunmetal", 0x4A4E54}, {"jetblack", 0x0C0C0E}, {"pearlwhite", 0xEDEBE4}, {"solidred", 0xC01A1C}, {"supersilver", 0xB8BCC0},
    {"fordfocus", 0x1E78E0}, {"subarublue", 0x1440A8}, {"challengersrt", 0xE8641A}, {"iceram", 0xDCE8F0}, {"supraqd", 0xF07818},
    {"escort", 0xE8E4DA}, {"skyliner35", 0x3A4E78}, {"tdvehicles", 0x5A5E50}, {"vorlantruck", 0x3A3C3E}, {"flipcar", 0x6E5A48},
    {"carbon", 0x1C1D20}, {"camo", 0x5E6244}, {"wood", 0x7A4A26}, {"champagne", 0xC8B48C}, {"olive", 0x565A30},
    {"arctic", 0xC8DCEC}, {"purrrple", 0x7A2CC0}, {"pinkypromise", 0xF06AA0}, {"magenta", 0xC01878}, {"pink", 0xF0508C},
    {"silver", 0xC4C8CC}, {"chrome", 0xE4E8EC}, {"brass", 0xB89048}, {"gold", 0xD8A430}, {"asphalt", 0x2A2C30}, {"black", 0x101114},
    {"grey", 0x7C8084}, {"white", 0xF0EEE8}, {"red", 0xC8161A}, {"orange", 0xF0701A}, {"yellow", 0xF4C412}, {"green", 0x1E9A3C},
    {"violet", 0x5A2A9C}, {"purple", 0x6C2AB8}, {"brown", 0x6A4226}, {"blue", 0x1A5CD0}};

static constexpr std::pair<const char*, float> shades[] = {{"intense", .05f}, {"bright", .12f}, {"atomic", .1f}, {"light", .3f},
    {"sky", .35f}, {"aqua", .25f}, {"lime", .3f}, {"apple", .2f}, {"beige", .5f}, {"fawn", .45f}, {"primrose", .4f},
    {"oyster", .1f}, {"coral", .2f}, {"dark", -.5f}, {"deep", -.35f}, {"burgundy", -.5f}, {"cranberry", -.3f}, {"cardinal", -.2f},
    {"mahogany", -.35f}, {"russet", -.1f}, {"royal", -.2f}, {"teal", -.15f}, {"medium", 0}};

Colour ColourNamed(const std::string& name) {
  const std::string text = ToLower(name);
  Colour colour{0, 0, 0, 0};
  for (const Word& word : words)
    if (text.find(word.word) != text.npos) {
      colour = Colour::Hex(word.colour);
      break;
    }
  for (auto [word, amount] : shades)
    if (text.find(word) != text.npos) return amount < 0 ? colour.Darker(-amount) : colour.Lighter(amount);
  return colour;
}

}  // namespace content
