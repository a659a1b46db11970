#include "content/cars/Colors.h"
#include <algorithm>
#include <string_view>
#include <vector>
#include "content/PathParts.h"
#include "engine/core/Text.h"

using namespace engine;

namespace content {

// ---- words in the names of paints

struct ColorWord {
  const char* word;
  uint32_t color;
};

// The first match in a table counts, so longer words precede the words that they contain.
// clang-format off

// Colours of particular paints and tones
static constexpr ColorWord paintColors[] = {
    // Paints whose id suggests another colour than the name that players see: paint_metal_whiteantique is "Desert Khaki"
    {"gloss_redpink", 0xB01A64}, {"gloss_violetdarkmagenta", 0x52183E}, {"gloss_greenapple", 0x4C5C20},
    {"metal_whiteantique", 0xBCA86C}, {"metal_bluebright", 0x1C84DC}, {"metal_orangebright", 0xBA520E},
    {"metal_greenbright", 0x4E9C3C}, {"metal_purplevivid", 0x6E328A}, {"metal_greytraffic", 0x8C8A84},

    // Special paints of one car
    {"mercedesgreen", 0x8CC81E}, {"mercedesjupiter", 0x8C0E1C}, {"deepbluepearl", 0x14307C}, {"gunmetal", 0x4A4E54},
    {"jetblack", 0x0C0C0E}, {"pearlwhite", 0xEDEBE4}, {"solidred", 0xC01A1C}, {"supersilver", 0xB8BCC0},

    // Usual paints, each named after its car. The names of special paints also contain the car, so the special paints come first.
    {"fordfocus", 0x1E96E8}, {"subarublue", 0x1440A8}, {"challengersrt", 0xE8641A}, {"iceram", 0xDCE8F0}, {"supraqd", 0xF07818},
    {"escort", 0xE8E4DA}, {"skyliner35", 0x3A4E78}, {"tdvehicles", 0x5A5E50}, {"vorlantruck", 0x3A3C3E}, {"flipcar", 0x6E5A48},

    // Tones
    {"whitevanilla", 0xF2DFAE}, {"whiteeggshell", 0xDDD5C2}, {"whiteantique", 0xE6CFA4}, {"whiteoyster", 0xC6C3B4},
    {"greyoyster", 0xA39C8A}, {"greytraffic", 0x4C5458}, {"greymedium", 0x565C64}, {"matte_grey", 0x5E6874},
    {"metal_greylight", 0x9FB2CA}, {"blackasphalt", 0x1C2434},
    {"redbright", 0xDC1418}, {"redatomic", 0xFF3418}, {"redwarm", 0xB4341E}, {"redtomato", 0xE0482C}, {"redcranberry", 0x98163E},
    {"redburgundy", 0x540E20},
    {"orangebright", 0xFF8C0A}, {"orangelight", 0xF8AC6E}, {"orangecoral", 0xFF9A70},
    {"matte_red", 0x8E181C},
    {"brownsandstone", 0xB48C5E}, {"brownrusset", 0x6E4426}, {"brownmahogany", 0x481A14}, {"brownbeige", 0xCDB591},
    {"yellowsunflower", 0xEFA400}, {"yellowprimrose", 0xF4E684}, {"yellowapricot", 0xF6AC62}, {"yellowfawn", 0xCDAE74},
    {"greenflatlime", 0xAAD82C}, {"greenaqua", 0x34D2B4}, {"greenapple", 0x70C02C}, {"greenteal", 0x0A7C7A},
    {"greenbermuda", 0x5CC4C0}, {"goldenapple", 0xC4BC3C},
    {"bluesky", 0x74BEF2}, {"blueintense", 0x0A3AC8}, {"bluezodozez", 0x3A34DC},
    {"purpleroyal", 0x48189A}, {"purplevivid", 0x9432EC}, {"violetdarkmagenta", 0x7C1058},
    {"fluro_orange", 0xFF5A14}, {"fluro_yellow", 0xE4FF1E}, {"fluro_green", 0x3CFF28},
    {"metal_chrome", 0xC8D0DC}, {"carbongloss", 0x2C2E34}, {"pattern_carbon", 0x4E5157},
    {"digitaldark", 0x4A4E52}, {"camo_digital", 0x8C8468}, {"arctic", 0xC8DCEC},
};

static constexpr ColorWord basicColors[] = {
    {"carbon", 0x1C1D20}, {"camo", 0x5E6244}, {"wood", 0x7A4A26}, {"champagne", 0xC8B48C}, {"olive", 0x565A30},
    {"purrrple", 0x7A2CC0}, {"pinkypromise", 0xF06AA0}, {"magenta", 0xC01878}, {"pink", 0xF0508C},
    {"chrome", 0xE4E8EC}, {"brass", 0xB89048}, {"gold", 0xD8A430},
    {"black", 0x101114}, {"grey", 0x7C8084}, {"white", 0xF0EEE8},
    {"red", 0xC8161A}, {"orange", 0xF0701A}, {"yellow", 0xF4C412}, {"green", 0x1E9A3C},
    {"violet", 0x5A2A9C}, {"purple", 0x6C2AB8}, {"blue", 0x1A5CD0},
};

// Colours of pearl paints, whose names contain one or two of these words
static constexpr ColorWord pearlColors[] = {
    {"blue", 0x1450D8}, {"green", 0x10A848}, {"purple", 0x6A22C4}, {"purrrple", 0xC03CD8}, {"red", 0xD4142C}, {"orange", 0xF4761A},
    {"teal", 0x0AA8A4}, {"violet", 0x8A34DC}, {"yellow", 0xF2C414}, {"black", 0x14161C}, {"white", 0xE4E6E8},
    {"intrigue", 0x7A2CE0}, {"machine", 0xB4E61E}, {"arctic", 0xC8DCEC},
};

// clang-format on

struct ShadeWord {
  const char* word;
  float amount;  // how much it lightens the colour; negative: darkens it
};
static constexpr ShadeWord shades[] = {
    {"intense", .05f}, {"bright", .12f}, {"light", .3f}, {"dark", -.5f}, {"deep", -.35f}, {"cardinal", -.2f}};

// Returns the first entry whose word is in the text, or null.
template <class Word, size_t count> static const Word* FindWord(const Word (&table)[count], const std::string& text) {
  const auto found = std::ranges::find_if(table, [&](const Word& each) { return HasWord(text, each.word); });
  return found == std::end(table) ? nullptr : found;
}

// ---- colours

std::optional<Color> ColorNamed(const std::string& name) {
  const std::string text = ToLower(name);
  if (const ColorWord* paint = FindWord(paintColors, text)) return Color::Hex(paint->color);

  const ColorWord* basic = FindWord(basicColors, text);
  if (!basic) return {};
  const Color color = Color::Hex(basic->color);
  const ShadeWord* shade = FindWord(shades, text);
  if (!shade) return color;
  return shade->amount < 0 ? color.Darker(-shade->amount) : color.Lighter(shade->amount);
}

// Returns the colours of a pearl paint, which is named after both: "purplegreen". Returns nothing if the name contains no known
// word.
static std::optional<PaintColors> PearlColors(std::string_view names) {
  std::vector<std::pair<size_t, Color>> found;  // colours by their position in the name
  for (const ColorWord& pearl : pearlColors)
    if (const size_t position = names.find(pearl.word); position != names.npos)
      found.emplace_back(position, Color::Hex(pearl.color));
  if (found.empty()) return {};
  std::ranges::sort(found, {}, &std::pair<size_t, Color>::first);

  const Color first = found.front().second, second = found.back().second;
  const float brightness = first.r + first.g + first.b;               // 0 to 3
  const bool isBlackOrWhite = brightness < .5f || brightness > 2.2f;  // these only get a sheen of the second colour
  if (isBlackOrWhite) return PaintColors{first.Mix(second, .12f), first.Mix(second, .6f)};
  return PaintColors{first, found.size() > 1 ? second : first.Lighter(.6f)};
}

PaintColors PaintColorsNamed(const std::string& name) {
  static constexpr std::string_view pearl = "_pearl_";
  const std::string text = ToLower(name);
  if (const size_t start = text.find(pearl); start != text.npos)
    if (const auto colors = PearlColors(std::string_view(text).substr(start + pearl.size()))) return *colors;
  const Color base = ColorNamed(name).value_or(Color::Hex(0xB8BCC0));
  return {base, base.Lighter(.25f)};
}

}  // namespace content
