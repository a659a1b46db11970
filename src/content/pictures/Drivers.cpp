// Portraits of drivers, for players and their rivals: heads of a few clear planes, lit from the left, like the characters of the
// story. In "face/12" the number selects all features. In "face/woman12" and "face/man12", the word decides whether it is a woman
// or a man.
#include "content/pictures/Faces.h"
#include "engine/core/Random.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::drivers {
namespace {

using Corners = std::initializer_list<Vector2>;

// Half widths and the height of the chin, as in faces::Features.
struct Head {
  float temples;
  float cheeks;
  float jaw;
  float chin;
  float chinY;
};
constexpr Head slender[] = {
    {.temples = 62, .cheeks = 59, .jaw = 38, .chin = 15, .chinY = 300},
    {.temples = 66, .cheeks = 62, .jaw = 34, .chin = 11, .chinY = 297},
    {.temples = 62, .cheeks = 66, .jaw = 48, .chin = 20, .chinY = 290},
    {.temples = 57, .cheeks = 56, .jaw = 38, .chin = 17, .chinY = 308},
};
constexpr Head broad[] = {
    {.temples = 62, .cheeks = 64, .jaw = 58, .chin = 34, .chinY = 298},
    {.temples = 57, .cheeks = 57, .jaw = 44, .chin = 25, .chinY = 312},
    {.temples = 65, .cheeks = 70, .jaw = 56, .chin = 28, .chinY = 292},
    {.temples = 64, .cheeks = 61, .jaw = 46, .chin = 22, .chinY = 302},
};

constexpr std::string_view playerMoods[] = {"Glad", "Sly", "Calm"}, rivalMoods[] = {"Sly", "Calm", "Grave"};

// Numbers of the random choices that make up a face. Players recognise a face by its features, so these numbers must never change,
// nor the order of the features among which they choose.
enum Choice {
  Ground = 1,
  Skin,
  Hair,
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

// Paints one driver in the units of Faces.h, with the middle of the face at 200, 200. The picture shows the part of 320 by 320
// units whose upper left corner is at 40, 60. The constants at the end of the class are the driver's features.
class Driver {
 public:
  Driver(Drawing& d, std::string_view kind, int seed) : d(d), kind(kind), seed(seed) {}

  void Draw() {
    const Affine bodyTransform({1, 0}, {0, 1}, {-40, -60});
    const Affine headTransform = bodyTransform * faces::HeadTransform(expression);
    d.transform = headTransform;
    if (isWoman) PaintHairBehind();
    d.transform = bodyTransform;
    const Corners neck = {{160, 262}, {240, 262}, {250, 326}, {200, 370}, {150, 326}};
    FillPolygon(neck, Down(skin.Darker(.42f), skin.Darker(.15f), 286, 345));
    PaintClothes();
    d.transform = headTransform;
    faces::PaintFace(d, face, expression);
    if (hasGlasses) PaintGlasses();
    if (hasCap) PaintCap();
    else PaintHair();
    d.transform = {};
    faces::LightEdges(d);
    faces::PaintFrame(d, ground);
  }

 private:
  void FillPolygon(Corners corners, const Paint& paint) { d.Fill(Path::Polygon(corners), paint); }
  void DrawLine(Corners corners, float thickness, Color c) { d.Stroke(Path::Polygon(corners), thickness, c); }
  static Paint Down(Color top, Color bottom, float from, float to) { return Paint::Down(top, bottom, from, to); }
  static Paint Lit(Color c) { return Paint::Across(c.Lighter(.2f), c.Darker(.32f), 120, 290); }

  float RandomFor(Choice choice) const { return HashedRandom(seed, choice); }
  template <class T, size_t count> const T& Pick(const T (&list)[count], Choice choice) const {
    return list[int(RandomFor(choice) * float(count))];
  }
  Color PickColor(std::initializer_list<uint32_t> list, Choice choice) const {
    return Color::Hex(list.begin()[int(RandomFor(choice) * float(list.size()))]);
  }

  void PaintClothes() {
    const Color dark = cloth.Darker(.5f);
    static const Path torso =
        Path::Polygon({{40, 400}, {52, 360}, {104, 336}, {158, 312}, {242, 312}, {296, 336}, {348, 360}, {360, 400}});
    d.Fill(torso, Paint::Across(cloth.Lighter(.12f), dark, 60, 370));
    enum class Clothes { OpenCollar, Hood, RacingSuit };
    switch (Clothes(int(RandomFor(Garment) * 3))) {
      case Clothes::OpenCollar: PaintOpenCollar(); break;
      case Clothes::Hood: PaintHood(); break;
      case Clothes::RacingSuit: PaintRacingSuit(); break;
    }
    faces::PaintShadow(d, torso);
  }

  void PaintOpenCollar() {
    const Corners chest = {{160, 306}, {240, 306}, {200, 372}};
    const Corners leftHalf = {{160, 302}, {136, 330}, {196, 384}, {198, 366}};
    const Corners rightHalf = {{240, 302}, {264, 330}, {204, 384}, {202, 366}};
    FillPolygon(chest, Down(skin.Darker(.3f), skin.Darker(.1f), 306, 372));
    FillPolygon(leftHalf, cloth.Lighter(.28f));
    FillPolygon(rightHalf, cloth.Darker(.3f));
  }

  void PaintHood() {
    const Corners hood = {{122, 334}, {154, 300}, {200, 356}, {246, 300}, {278, 334}, {200, 394}};
    FillPolygon(hood, Lit(cloth.Darker(.22f)));
  }

  void PaintRacingSuit() {
    const Corners collar = {{150, 302}, {200, 322}, {250, 302}, {256, 336}, {200, 360}, {144, 336}};
    FillPolygon(collar, Lit(cloth.Darker(.3f)));
    const auto paintStripe = [&](float x, float opacity) {
      FillPolygon({{x, 342}, {x + 24, 330}, {x + 24, 400}, {x, 400}}, colors::White.Alpha(opacity));
    };
    paintStripe(92, .8f);
    paintStripe(284, .45f);  // in the shade
  }

  void PaintGlasses() {
    using faces::leftEyeX, faces::rightEyeX, faces::eyeY;
    constexpr float top = eyeY - 19, bottom = eyeY + 16, bridgeY = eyeY - 18;
    const Color frame = Color::Hex(0x0C0E13);
    for (float x : {leftEyeX - 1, rightEyeX + 1}) {
      const Corners glass = {{x - 29, top}, {x + 29, top}, {x + 22, bottom - 2}, {x - 18, bottom}};
      FillPolygon(glass, Down(Color::Hex(0x47566B), Color::Hex(0x11151C), top - 1, bottom));
    }
    for (float x : {leftEyeX - 12, rightEyeX - 10}) {
      const Corners reflection = {{x, top + 3}, {x + 10, top + 3}, {x - 2, bottom - 5}, {x - 9, bottom - 5}};
      FillPolygon(reflection, colors::White.Alpha(.22f));
    }
    const Corners bridge = {{128, bridgeY}, {256, bridgeY}};  // along the upper edge of both glasses
    const Corners sidePiece = {{252, bridgeY + 2}, {200 + head.cheeks, eyeY - 4}};
    DrawLine(bridge, 7, frame);
    DrawLine(sidePiece, 6, frame);
  }

  void PaintHairBehind() {
    // What the women's haircuts in PaintHair look like behind the head: bob, falling, sweptAside
    static const Path shapes[] = {
        Path::Polygon({{114, 170}, {140, 96}, {200, 72}, {260, 96}, {286, 170}, {284, 268}, {262, 292}, {138, 292}, {116, 268}}),
        Path::Polygon({{110, 180}, {136, 100}, {200, 72}, {264, 100}, {290, 180}, {300, 350}, {262, 372}, {138, 372}, {100, 350}}),
        Path::Polygon({{106, 190}, {128, 106}, {200, 70}, {268, 100}, {296, 176}, {282, 226}, {306, 280}, {288, 344}, {112, 344},
            {94, 284}, {118, 230}})};
    faces::PaintHair(d, shapes[haircut], hair.Darker(.3f));
  }

  void PaintHair() {
    static const Path parted = Path::Polygon({{132, 200}, {126, 146}, {146, 100}, {194, 80}, {246, 90}, {272, 130}, {270, 198},
        {258, 166}, {246, 144}, {200, 132}, {166, 148}, {146, 166}});
    static const Path cropped = Path::Polygon({{135, 190}, {132, 146}, {150, 110}, {194, 94}, {242, 102}, {266, 134}, {267, 190},
        {257, 152}, {232, 136}, {164, 136}, {146, 154}});
    static const Path combedUp = Path::Polygon({{133, 194}, {126, 142}, {130, 96}, {156, 66}, {214, 62}, {256, 84}, {274, 128},
        {268, 194}, {258, 156}, {238, 134}, {188, 142}, {156, 134}, {146, 162}});
    static const Path bob = Path::Polygon({{126, 262}, {122, 150}, {150, 96}, {200, 76}, {252, 94}, {278, 150}, {274, 256},
        {258, 220}, {252, 166}, {226, 158}, {186, 164}, {152, 158}, {146, 222}});
    static const Path falling = Path::Polygon({{122, 300}, {122, 156}, {150, 98}, {200, 78}, {252, 98}, {278, 156}, {278, 300},
        {262, 190}, {240, 146}, {204, 106}, {164, 148}, {142, 190}});
    static const Path sweptAside = Path::Polygon({{118, 290}, {112, 226}, {120, 150}, {148, 92}, {206, 72}, {256, 92}, {284, 150},
        {282, 250}, {262, 186}, {236, 130}, {190, 150}, {154, 182}, {142, 232}});
    static const Path* const haircuts[2][3] = {{&parted, &cropped, &combedUp}, {&bob, &falling, &sweptAside}};
    const Path& shape = *haircuts[isWoman][haircut];
    faces::PaintHair(d, shape, hair);
  }

  void PaintCap() {
    const Color c = cloth.Darker(.1f);
    static const Path cropped = Path::Polygon({{133, 200}, {130, 150}, {270, 150}, {268, 200}, {256, 168}, {146, 168}}),
                      falling = Path::Polygon(
                          {{122, 290}, {122, 150}, {278, 150}, {278, 290}, {260, 190}, {254, 166}, {148, 166}, {142, 200}});
    faces::PaintHair(d, isWoman ? falling : cropped, hair);
    const Corners cap = {{126, 152}, {132, 108}, {160, 78}, {204, 66}, {250, 82}, {274, 118}, {276, 160}, {240, 150}};
    const Corners litPanel = {{160, 78}, {204, 66}, {196, 140}, {128, 142}, {132, 108}};
    const Corners peak = {{98, 164}, {128, 140}, {196, 134}, {252, 150}, {236, 164}, {170, 160}};
    FillPolygon(cap, Lit(c));
    FillPolygon(litPanel, c.Lighter(.3f).Alpha(.45f));
    FillPolygon(peak, Paint::Across(c.Lighter(.1f), c.Darker(.5f), 100, 250));
  }

  Drawing& d;
  const std::string_view kind;
  const int seed;
  // These members are initialised in this order, and those further down depend on those above. The order of the colours in these
  // lists must never change, either.
  const Color ground = PickColor({0x35576E, 0x7A3B46, 0x4A6B4F, 0x5D4A7A, 0x8A6A34, 0x2F6F73}, Ground);
  const Color skin = PickColor({0xF2C9A5, 0xD79B6E, 0x9A6240, 0x6B432C, 0xE8B48C}, Skin);
  const Color hair = PickColor({0x1C1512, 0x5B3420, 0xC98F3C, 0xA63A22, 0xD9D9DE, 0x2B2B38}, Hair);
  const Color cloth = PickColor({0xE8503A, 0x2BACFF, 0xFFDA00, 0xE6EBF0, 0x38C172, 0x9A5BE0}, Cloth);
  const bool isWoman = kind == "woman" || (kind != "man" && RandomFor(Woman) > .5f);
  const bool hasCap = RandomFor(Cap) > .7f;
  const bool hasGlasses = RandomFor(Glasses) > .65f;

  const Head& head = isWoman ? Pick(slender, HeadShape) : Pick(broad, HeadShape);
  const int haircut = int(RandomFor(Haircut) * 3);
  const bool isRival = seed >= faces::firstRivalFace;
  static constexpr float beardLength = 8;                               // below the chin
  const bool hasBeard = isRival && !isWoman && RandomFor(Beard) > .6f;  // only rivals have beards
  const faces::Features face{.skin = skin,
      .hair = hair,
      .eyes = PickColor({0x3A2417, 0x3E6A8A, 0x4A7A3A, 0x5B3420, 0x2B1A12}, Eyes),
      .temples = head.temples,
      .cheeks = head.cheeks,
      .jaw = head.jaw,
      .chin = head.chin,
      .chinY = head.chinY,
      .nose = (isWoman ? 9 : 12) + RandomFor(Nose) * 6,
      .isFine = isWoman,
      .beard = hasBeard ? std::optional(beardLength) : std::nullopt};
  const faces::Expression expression = faces::ExpressionOf(Pick(isRival ? rivalMoods : playerMoods, Mood));
};

Sprite Face(std::string_view kind, float number, Color) {
  return {
      .size = {320, 320}, .paint = [kind = std::string(kind), seed = int(number)](Drawing& d) { Driver(d, kind, seed).Draw(); }};
}
const SpriteFamily faceFamily("face", &Face);

}  // namespace
}  // namespace content::drivers
