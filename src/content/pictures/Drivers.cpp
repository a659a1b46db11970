// Portraits of drivers, for players and their rivals. In "face/12", the number selects all features. In "face/woman12" and
// "face/man12", the word decides whether the driver is a woman or a man.
//
// Players recognise a driver by these features. So the numbers in `Choice` and the order of the lists must never change.
#include "content/pictures/Drivers.h"
#include "engine/core/Random.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::drivers {
namespace {

// ---- colours

constexpr uint32_t backgrounds[] = {0x35576E, 0x7A3B46, 0x4A6B4F, 0x5D4A7A, 0x8A6A34, 0x2F6F73};
constexpr uint32_t skins[] = {0xF2C9A5, 0xD79B6E, 0x9A6240, 0x6B432C, 0xE8B48C};
constexpr uint32_t hairColors[] = {0x1C1512, 0x5B3420, 0xC98F3C, 0xA63A22, 0xD9D9DE, 0x2B2B38};
constexpr uint32_t cloths[] = {0xE8503A, 0x2BACFF, 0xFFDA00, 0xE6EBF0, 0x38C172, 0x9A5BE0};
constexpr uint32_t eyeColors[] = {0x3A2417, 0x3E6A8A, 0x4A7A3A, 0x5B3420, 0x2B1A12};

// ---- shapes of the head, see faces::Features

struct Head {
  float temples;
  float cheeks;
  float jaw;
  float chin;
  float chinY;
};
constexpr Head womensHeads[] = {
    {.temples = 62, .cheeks = 59, .jaw = 38, .chin = 15, .chinY = 300},
    {.temples = 66, .cheeks = 62, .jaw = 34, .chin = 11, .chinY = 297},
    {.temples = 62, .cheeks = 66, .jaw = 48, .chin = 20, .chinY = 290},
    {.temples = 57, .cheeks = 56, .jaw = 38, .chin = 17, .chinY = 308},
};
constexpr Head mensHeads[] = {
    {.temples = 62, .cheeks = 64, .jaw = 58, .chin = 34, .chinY = 298},
    {.temples = 57, .cheeks = 57, .jaw = 44, .chin = 25, .chinY = 312},
    {.temples = 65, .cheeks = 70, .jaw = 56, .chin = 28, .chinY = 292},
    {.temples = 64, .cheeks = 61, .jaw = 46, .chin = 22, .chinY = 302},
};

// ---- haircuts

const Hair womensHaircuts[] = {
    // a bob
    {.front = Path::Polygon({{126, 262}, {122, 150}, {150, 96}, {200, 76}, {252, 94}, {278, 150}, {274, 256}, {258, 220},
         {252, 166}, {226, 158}, {186, 164}, {152, 158}, {146, 222}}),
        .behindHead = Path::Polygon(
            {{114, 170}, {140, 96}, {200, 72}, {260, 96}, {286, 170}, {284, 268}, {262, 292}, {138, 292}, {116, 268}})},
    // falls to the shoulders
    {.front = Path::Polygon({{122, 300}, {122, 156}, {150, 98}, {200, 78}, {252, 98}, {278, 156}, {278, 300}, {262, 190},
         {240, 146}, {204, 106}, {164, 148}, {142, 190}}),
        .behindHead = Path::Polygon(
            {{110, 180}, {136, 100}, {200, 72}, {264, 100}, {290, 180}, {300, 350}, {262, 372}, {138, 372}, {100, 350}})},
    // swept aside
    {.front = Path::Polygon({{118, 290}, {112, 226}, {120, 150}, {148, 92}, {206, 72}, {256, 92}, {284, 150}, {282, 250},
         {262, 186}, {236, 130}, {190, 150}, {154, 182}, {142, 232}}),
        .behindHead = Path::Polygon({{106, 190}, {128, 106}, {200, 70}, {268, 100}, {296, 176}, {282, 226}, {306, 280}, {288, 344},
            {112, 344}, {94, 284}, {118, 230}})},
};
const Hair mensHaircuts[] = {
    // parted
    {Path::Polygon({{132, 200}, {126, 146}, {146, 100}, {194, 80}, {246, 90}, {272, 130}, {270, 198}, {258, 166}, {246, 144},
        {200, 132}, {166, 148}, {146, 166}})},
    // cropped
    {Path::Polygon({{135, 190}, {132, 146}, {150, 110}, {194, 94}, {242, 102}, {266, 134}, {267, 190}, {257, 152}, {232, 136},
        {164, 136}, {146, 154}})},
    // combed up
    {Path::Polygon({{133, 194}, {126, 142}, {130, 96}, {156, 66}, {214, 62}, {256, 84}, {274, 128}, {268, 194}, {258, 156},
        {238, 134}, {188, 142}, {156, 134}, {146, 162}})},
};

// The part of the hair that is visible below a cap, from the front.
const Path womensHairBelowCap =
    Path::Polygon({{122, 290}, {122, 150}, {278, 150}, {278, 290}, {260, 190}, {254, 166}, {148, 166}, {142, 200}});
const Path mensHairBelowCap = Path::Polygon({{133, 200}, {130, 150}, {270, 150}, {268, 200}, {256, 168}, {146, 168}});

// ---- the choice

constexpr std::string_view playerMoods[] = {"Glad", "Sly", "Calm"};
constexpr std::string_view rivalMoods[] = {"Sly", "Calm", "Grave"};

// Numbers of the random choices that make up a driver.
enum Choice {
  Background = 1,
  Skin,
  HairColor,
  Cloth,
  Woman,
  Cap,
  Glasses,
  HeadShape,
  Garment,
  Haircut,
  Beard,
  Nose,
  Eyes = 15,  // 13 and 14 are free
  Mood,
};

// Makes the random choices for one driver.
class Dice {
 public:
  explicit Dice(int driver) : driver(driver) {}
  float Roll(Choice choice) const { return HashedRandom(driver, choice); }  // from 0 to 1
  template <class T, size_t count> const T& Pick(const T (&list)[count], Choice choice) const {
    return list[int(Roll(choice) * float(count))];
  }
  template <size_t count> Color PickColor(const uint32_t (&list)[count], Choice choice) const {
    return Color::Hex(Pick(list, choice));
  }

 private:
  const int driver;
};

Hair ChooseHair(const Dice& dice, bool isWoman, bool hasCap) {
  Hair hair = isWoman ? dice.Pick(womensHaircuts, Haircut) : dice.Pick(mensHaircuts, Haircut);
  if (hasCap) hair.front = isWoman ? womensHairBelowCap : mensHairBelowCap;
  return hair;
}

Driver ChooseDriver(std::string_view kind, int number) {
  const Dice dice(number);
  const bool isRival = number >= firstRivalFace;
  const bool isWoman = kind == "woman" || (kind != "man" && dice.Roll(Woman) > .5f);
  const bool hasCap = dice.Roll(Cap) > .7f;
  const bool hasBeard = isRival && !isWoman && dice.Roll(Beard) > .6f;  // players don't choose among bearded drivers
  constexpr float beardLength = 8;                                      // below the chin

  const Head& head = isWoman ? dice.Pick(womensHeads, HeadShape) : dice.Pick(mensHeads, HeadShape);
  return {.background = dice.PickColor(backgrounds, Background),
      .cloth = dice.PickColor(cloths, Cloth),
      .clothes = Clothes(int(dice.Roll(Garment) * 3)),
      .hasCap = hasCap,
      .hasGlasses = dice.Roll(Glasses) > .65f,
      .hair = ChooseHair(dice, isWoman, hasCap),
      .face = {.skin = dice.PickColor(skins, Skin),
          .hair = dice.PickColor(hairColors, HairColor),
          .eyes = dice.PickColor(eyeColors, Eyes),
          .temples = head.temples,
          .cheeks = head.cheeks,
          .jaw = head.jaw,
          .chin = head.chin,
          .chinY = head.chinY,
          .nose = (isWoman ? 9 : 12) + dice.Roll(Nose) * 6,
          .isFine = isWoman,
          .beard = hasBeard ? std::optional(beardLength) : std::nullopt},
      .expression = faces::ExpressionOf(dice.Pick(isRival ? rivalMoods : playerMoods, Mood))};
}

Sprite Face(std::string_view kind, float number, Color /*color*/) {
  const auto paint = [driver = ChooseDriver(kind, int(number))](Drawing& d) { PaintDriver(d, driver); };
  return {.size = {320, 320}, .paint = paint};
}

const SpriteFamily faceFamily("face", &Face);

}  // namespace
}  // namespace content::drivers
