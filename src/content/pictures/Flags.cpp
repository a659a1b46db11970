// Flags of countries, as simple as a small picture needs them: "flag/de".
#include <map>
#include "core/extensions/TextExtensions.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::flags {
namespace {

// A flag described in words, so that 250 flags fit into a short table. "-wr tb" is the Czech one: a white row over a red one, and a
// blue triangle.
// The first word is the field with its colours (see ColorOf): -abc rows, |abc columns, +abc a cross left of the middle, #abc one in
// the middle, %abcd quarters, /ab and ~ab halves on either side of a rising or falling line.
// Each other word is a symbol on the field: its kind (see PaintSymbol), its colour, and its place (see symbolPositions) if it isn't
// in the middle.
struct Flag {
  std::string_view codes;  // of the countries that have it, ISO 3166
  std::string_view words;
};
constexpr Flag flags[] = {
    {"ad", "|byr vm"},
    {"ae", "-gwk br"},
    {"af", "|krg vw"},
    {"ag", "-kkbw tr Tr jyu"},
    {"ai fk gs ky ms pn sh", "-n u vwf"},
    {"al", "-r ek"},
    {"am", "-rbo"},
    {"ao", "-rk sy"},
    {"aq", "-n Ow"},
    {"ar", "-sws jy"},
    {"as", "-n Tr Tw eaf"},
    {"at", "-rwr"},
    {"au hm", "-n u swd nwf"},
    {"aw", "-sssssysys src"},
    {"ax fi", "+wb"},
    {"az", "-srg mw"},
    {"ba", "-n Ty"},
    {"bb", "|byb lk"},
    {"bd", "-g Or"},
    {"be", "|kyr"},
    {"bf", "-rg sy"},
    {"bg", "-wgr"},
    {"bh", "-r zw"},
    {"bi", "-r tg Tg xw Ow sr"},
    {"bj", "-yr bg"},
    {"bl fr gf gp mf mq nc pm re tf wf yt", "|bwr"},
    {"bm", "-r u vwf"},
    {"bn", "-y Dw Dk er"},
    {"bo", "-ryg va"},
    {"bq nl", "-rwb"},
    {"br", "-g Ky ob"},
    {"bs", "-tyt tk"},
    {"bt", "/yo ew"},
    {"bv no sj", "+rwn"},
    {"bw", "-sssswkkwssss"},
    {"by", "-rrg bw"},
    {"bz", "-rbbbbbbbr Ow ^g"},
    {"ca", "|rwwr lr"},
    {"cc", "-g oyc my"},
    {"cd", "-s dy dr syc"},
    {"cf", "-bwgy ir syc"},
    {"cg", "/gr dy"},
    {"ch", "-r +w"},
    {"ci", "|owg"},
    {"ck", "-n u cwf"},
    {"cl", "-wr qb swc"},
    {"cm", "|gry sy"},
    {"cn", "-r syc"},
    {"co", "-yybr"},
    {"cr", "-bwrrwb"},
    {"cu", "-bwbwb tr swh"},
    {"cv", "-bbbbbwrwbb cyl"},
    {"cw", "-bbbbbybb swc"},
    {"cx", "~gb oy"},
    {"cy", "-w ko"},
    {"cz", "-wr tb"},
    {"de", "-kry"},
    {"dj", "-sg tw srh"},
    {"dk", "+rw"},
    {"dm", "#gykw Or sg"},
    {"do", "%brrb Iw"},
    {"dz", "|gw mr"},
    {"ec", "-yybr ea"},
    {"ee", "-bkw"},
    {"eg", "-rwk ea"},
    {"eh", "-kwg tr mr"},
    {"er", "-gs >r lyh"},
    {"es", "-ryyr vrl"},
    {"et", "-gyr Ob sy"},
    {"fj", "-s u vwf"},
    {"fm", "-s cw"},
    {"fo", "+wbr"},
    {"ga", "-gyb"},
    {"gb", "-n U"},
    {"gd", "-y tg Tg Br or sy"},
    {"ge", "#wr :r"},
    {"gg", "#wry"},
    {"gh", "-ryg sk"},
    {"gi", "-wwr vr"},
    {"gl", "-wr Orl ywl"},
    {"gm", "-rrrwbbwggg"},
    {"gn", "|ryg"},
    {"gq", "-gwr tb lg"},
    {"gr", "-bwbwbwbwb qb +wc"},
    {"gt", "|sws eg"},
    {"gu", "-n Br ow lg"},
    {"gw", "-yg br skh"},
    {"gy", "-g >w >y tk tr"},
    {"hk", "-r lw"},
    {"hn", "-sws cs"},
    {"hr", "-rwb vr"},
    {"ht", "-br vw"},
    {"hu", "-rwg"},
    {"id mc", "-rw"},
    {"ie", "|gwo"},
    {"il", "-wbwwwwbw 6b"},
    {"im", "-r 3w"},
    {"in", "-owg cb"},
    {"io", "-wbwbwbwb u"},
    {"iq", "-rwk =g"},
    {"ir", "-gwr lr"},
    {"is", "+bwr"},
    {"it", "|gwr"},
    {"je", "-w xr vr"},
    {"jm", "-g tk Tk xy"},
    {"jo", "-kwg tr swh"},
    {"jp", "-w Or"},
    {"ke", "-kkwrrwgg vr"},
    {"kg", "-r jy"},
    {"kh", "-brrb vw"},
    {"ki", "-rrbwbw jy"},
    {"km", "-ywrb tg mwh"},
    {"kn", "/gr dy dk"},
    {"kp", "-bwrrrrwb owl srl"},
    {"kr", "-w Or yb :k"},
    {"kw", "-gwr tk"},
    {"kz", "-s jy"},
    {"la", "-rbbr Ow"},
    {"lb", "-rwwr ^g"},
    {"lc", "-s ^w ^k ^y"},
    {"li", "-br vyc"},
    {"lk", "-m bo By eyf"},
    {"lr", "-rwrwrwrwrwr qn swc"},
    {"ls", "-bwwg ^k"},
    {"lt", "-ygr"},
    {"lu", "-rws"},
    {"lv", "-mmwmm"},
    {"ly", "-rkkg mw"},
    {"ma", "-r Sg"},
    {"md", "|byr ea"},
    {"me", "-r By ey"},
    {"mg", "-rg bw"},
    {"mh", "-n do dw swc"},
    {"mk", "-r xy Iy oy"},
    {"ml", "|gyr"},
    {"mm", "-ygr Sw"},
    {"mn", "|rbr vyh"},
    {"mo", "-g lw"},
    {"mp", "-b Sw"},
    {"mr", "-rggggr my"},
    {"mt", "|wr +ac"},
    {"mu", "-rbyg"},
    {"mv", "-g Br mw"},
    {"mw", "-krg jru"},
    {"mx", "|gwr ea"},
    {"my", "-rwrwrwrwrwrwrw qn myc"},
    {"mz", "-ggwkkwyy tr syh"},
    {"na", "/bg dw dr jyc"},
    {"ne", "-owg oo"},
    {"nf", "|gwwg ^g"},
    {"ng", "|gwg"},
    {"ni", "-bwb ^g"},
    {"np", "-w >b >r jwh"},
    {"nr", "-nnnnynnnn swd"},
    {"nu", "-y u"},
    {"nz", "-n u nrf"},
    {"om", "-wrg br"},
    {"pa", "%wrbw sbc srp"},
    {"pe", "|rwr"},
    {"pf", "-rwwr jo"},
    {"pg", "~rk nwd eyg"},
    {"ph", "-br tw jyh"},
    {"pk", "|wggg mw"},
    {"pl", "-wr"},
    {"pr", "-rwrwr tb swh"},
    {"ps", "-kwg tr"},
    {"pt", "|ggrrr oyl"},
    {"pw", "-s Oy"},
    {"py", "-rwb oy"},
    {"qa", "-m zw"},
    {"ro td", "|byr"},
    {"rs", "-rbw vrl"},
    {"ru", "-wbr"},
    {"rw", "-ssyg jyg"},
    {"sa", "-g =w"},
    {"sb", "/bg dy nwc"},
    {"sc", "/bg dr dw"},
    {"sd", "-rwk tg"},
    {"se", "+by"},
    {"sg", "-rw mwc"},
    {"si", "-wbr vbc"},
    {"sk", "-wbr vrl"},
    {"sl", "-gws"},
    {"sm", "-ws vy"},
    {"sn", "|gyr sg"},
    {"so", "-s Sw"},
    {"sr", "-ggwrrrrwgg sy"},
    {"ss", "-kkwrrwgg tb syh"},
    {"st", "-gyyg tr sk skf"},
    {"sv", "-bwb vg"},
    {"sx", "-rb tw vyh"},
    {"sy", "-gwk .r"},
    {"sz", "-byrrryb vk"},
    {"tc", "-n u vyf"},
    {"tg", "-gygyg qr swc"},
    {"th", "-rwbbwr"},
    {"tj", "-rrwwwgg .y"},
    {"tk", "-n nwc ^y"},
    {"tl", "-r >y tk swh"},
    {"tm", "-g bm mw"},
    {"tn", "-r Ow mr"},
    {"to", "-r qw +rc"},
    {"tr", "-r mw"},
    {"tt", "-r Dw Dk"},
    {"tv", "-s u nyf"},
    {"tw", "-r qn jwc"},
    {"tz", "/gs dy dk"},
    {"ua", "-by"},
    {"ug", "-kyrkyr ow"},
    {"um us", "-rwrwrwrwrwrwr qn &w"},
    {"uy", "-wbwbwbwbw qw jyc"},
    {"uz", "-sssrwwwrggg .wu"},
    {"va", "|yw vyf"},
    {"vc", "|byyg kg"},
    {"ve", "-ybr .w"},
    {"vg", "-n u vgf"},
    {"vi", "-w ey"},
    {"vn", "-r Sy"},
    {"vu", "-rrykkygg tk"},
    {"ws", "-r qn nwc"},
    {"ye", "-rwk"},
    {"za", "-rrrwgggwbbb tw tg ty tk"},
    {"zm", "|gggggrko eo"},
    {"zw", "-gyrkryg tw srh"},
};

constexpr float width = 60, height = 40;

Color ColorOf(char letter) {
  static const std::map<char, uint32_t> colors{{'w', 0xFFFFFF}, {'r', 0xD52B1E}, {'b', 0x1F4FA0}, {'g', 0x11814A}, {'y', 0xFFCD00},
      {'k', 0x151515}, {'s', 0x6CACE4}, {'n', 0x10296B}, {'o', 0xF47A2A}, {'m', 0x8E2438}, {'t', 0x1FA3B5}, {'a', 0x8A6A34}};
  return Color::Hex(colors.at(letter));
}

void PaintCross(Drawing& d, float x, float thickness, Color color) {
  d.Fill(Path::Rectangle(x - thickness / 2, 0, thickness, height), color);
  d.Fill(Path::Rectangle(0, (height - thickness) / 2, width, thickness), color);
}
void PaintDiagonal(Drawing& d, bool rises, float thickness, Color color) {
  d.Stroke(Path::Polygon({{0, rises ? height : 0}, {width, rises ? 0 : height}}), thickness, color);
}

void PaintUnion(Drawing& d) {
  d.Fill(Path::Rectangle(0, 0, width, height), ColorOf('n'));
  for (auto [thickness, color] : {std::pair(9.f, 'w'), std::pair(3.5f, 'r')})
    for (bool rises : {false, true}) PaintDiagonal(d, rises, thickness, ColorOf(color));
  PaintCross(d, width / 2, 13, ColorOf('w'));
  PaintCross(d, width / 2, 7, ColorOf('r'));
}

void PaintField(Drawing& d, char kind, std::string_view colors) {
  for (size_t i = 0; i < colors.size(); ++i) {
    const Color color = ColorOf(colors[i]);
    const float fraction = float(i) / float(colors.size());
    if (kind == '%') d.Fill(Path::Rectangle(i % 2 ? width / 2 : 0, i / 2 ? height / 2 : 0, width / 2, height / 2), color);
    else if (kind == '-') d.Fill(Path::Rectangle(0, fraction * height, width, height), color);
    else if (kind == '|' || i == 0) d.Fill(Path::Rectangle(fraction * width, 0, width, height), color);
    else if (kind == '/' || kind == '~') d.Fill(Path::Polygon({{kind == '/' ? width : 0, 0}, {width, height}, {0, height}}), color);
    else PaintCross(d, kind == '+' ? 21 : width / 2, 15 - 5 * float(i), color);
  }
}

// Places of symbols that aren't in the middle.
const std::map<char, Vector2> symbolPositions{
    {'h', {9, 20}},   // at the hoist
    {'l', {20, 20}},  // left of the middle
    {'f', {45, 20}},  // at the fly, the free end
    {'u', {30, 7}},   // above the middle
    {'c', {14, 10}},  // in the canton, the upper left quarter
    {'d', {14, 30}},  // below the canton
    {'g', {46, 10}},  // at the fly, above
    {'p', {45, 30}},  // at the fly, below
};

// These three paint one kind of symbol each, and return false for the others. nesting: number of equal symbols around it; each is
// smaller than the one before

bool PaintShape(Drawing& d, char kind, Vector2 centre, Color color, float nesting) {
  const float x = centre.x, y = centre.y;
  const auto fill = [&](const Path& path) {
    d.Fill(path, color);
    return true;
  };
  switch (kind) {
    case 'o': return fill(Path::Circle(x, y, 5.5f));
    case 'O': return fill(Path::Circle(x, y, 11));
    case 'y': return fill(Path::Arc(x, y, 11, 90, 270));  // the lower half of a disc
    case 's': return fill(Path::Star(x, y, 6.5f, 2.6f));
    case 'S': return fill(Path::Star(x, y, 12, 4.8f));
    case '3': return fill(Path::Star(x, y, 13, 3, 3));
    case '6': return fill(Path::Star(x, y, 8, 4.6f, 6));
    case 'j': return fill(Path::Star(x, y, 7.5f, 5, 14));  // a sun
    case 'l': return fill(Path::Star(x, y, 9, 4.5f));      // a leaf, a flower
    case 'k': return fill(Path::Polygon({{x, y - 7}, {x + 5, y}, {x, y + 7}, {x - 5, y}}));
    case 'K': return fill(Path::Polygon({{x, y - 16}, {x + 25, y}, {x, y + 16}, {x - 25, y}}));
    case '^': {  // a mountain, a tree
      const float halfWidth = 10 - 2 * nesting;
      return fill(Path::Polygon({{x, y - 12 + 4 * nesting}, {x + halfWidth, y + 9}, {x - halfWidth, y + 9}}));
    }
    case 'v':  // a coat of arms
      return fill(
          Path().Move(x - 5, y - 6).Line(x + 5, y - 6).Line(x + 5, y).Curve(x + 5, y + 5, x, y + 7).Curve(x - 5, y + 5, x - 5, y));
    case 'e':  // a bird with open wings
      return fill(Path::Polygon({{x, y - 8}, {x + 2, y - 4}, {x + 10, y - 7}, {x + 7, y + 2}, {x + 2, y + 3}, {x + 4, y + 8},
          {x - 4, y + 8}, {x - 2, y + 3}, {x - 7, y + 2}, {x - 10, y - 7}, {x - 2, y - 4}}));
    case 'm':  // a moon that holds a star
      d.Stroke(Path::Arc(x - 3, y, 7, 130, 410), 3, color);
      return fill(Path::Star(x + 4, y, 4, 1.6f));
    case '+': return fill(Path::Rectangle(x - 3, y - 9, 6, 18)) && fill(Path::Rectangle(x - 9, y - 3, 18, 6));
    case '=':  // writing, and a sword below it
      return fill(Path::Rectangle(x - 14, y - 8, 28, 8, 2)) && fill(Path::Rectangle(x - 12, y + 5, 24, 2));
    default: return false;
  }
}

// Several stars or dots.
bool PaintGroup(Drawing& d, char kind, Vector2 centre, Color color) {
  const auto stars = [&](std::initializer_list<Vector2> offsets, float size) {
    for (Vector2 offset : offsets) d.Fill(Path::Star(centre.x + offset.x, centre.y + offset.y, size, size * .5f), color);
    return true;
  };
  switch (kind) {
    case '.': return stars({{-12, 0}, {0, 0}, {12, 0}}, 4);
    case 'n': return stars({{0, -8}, {-6, -1}, {6, -3}, {0, 8}}, 3.2f);  // the Southern Cross
    case ':': return stars({{-20, -12}, {20, -12}, {-20, 12}, {20, 12}}, 4);
    case 'c':  // a ring of dots
      for (float angle = 0; angle < 6.2f; angle += .785f)
        d.Fill(Path::Circle(centre.x + 7 * std::sin(angle), centre.y + 7 * std::cos(angle), 1.5f), color);
      return true;
    case '&':  // rows in the canton
      for (int i = 0; i < 15; ++i) d.Fill(Path::Circle(4 + float(i % 5) * 4.5f, 4 + float(i / 5) * 6.5f, 1), color);
      return true;
    default: return false;
  }
}

// Areas and lines that reach the flag's edge.
bool PaintPartOfField(Drawing& d, char kind, float x, Color color, float nesting) {
  const auto fill = [&](const Path& path) {
    d.Fill(path, color);
    return true;
  };
  // A triangle whose base is the left or the right edge.
  const auto triangle = [&](float baseX, float tipX) {
    return fill(Path::Polygon({{baseX, 2 * nesting}, {tipX, height / 2}, {baseX, height - 2 * nesting}}));
  };
  switch (kind) {
    case 't': return triangle(0, 27 - 5 * nesting);
    case 'T': return triangle(width, 33 + 5 * nesting);
    case '>': return triangle(0, width - 5 * nesting);
    case 'b': return fill(Path::Rectangle(0, 0, 16, height));
    case 'z':  // with a serrated edge
      return fill(Path::Polygon({{0, 0}, {16, 0}, {22, 4}, {16, 8}, {22, 12}, {16, 16}, {22, 20}, {16, 24}, {22, 28}, {16, 32},
          {22, 36}, {16, 40}, {0, 40}}));
    case 'q': return fill(Path::Rectangle(0, 0, 27, height * 7 / 13));  // the canton
    case 'i': return fill(Path::Rectangle(x - 4, 0, 8, height));
    case 'B': return fill(Path::Rectangle(0, 0, width, height).Append(Path::Rectangle(5, 5, width - 10, height - 10)));
    case 'I': PaintCross(d, x, 6, color); return true;
    case 'd':
    case 'D': PaintDiagonal(d, kind == 'd', 13 - 5 * nesting, color); return true;
    case 'x':
      for (bool rises : {false, true}) PaintDiagonal(d, rises, 7, color);
      return true;
    default: return false;
  }
}

// Paints a symbol from its kind, colour and place.
void PaintSymbol(Drawing& d, std::string_view word, int previousEqual) {
  const char kind = word[0];
  if (kind == 'U') return PaintUnion(d);
  if (kind == 'u') {  // in the canton
    const Affine previousTransform = std::exchange(d.transform, d.transform * Affine({.5f, 0}, {0, .5f}, {0, 0}));
    PaintUnion(d);
    d.transform = previousTransform;
    return;
  }
  const Color color = word.size() > 1 ? ColorOf(word[1]) : Color();
  const Vector2 centre = word.size() > 2 ? symbolPositions.at(word[2]) : Vector2(width, height) / 2.f;
  const float nesting = float(previousEqual);
  if (!PaintShape(d, kind, centre, color, nesting) && !PaintGroup(d, kind, centre, color))
    PaintPartOfField(d, kind, centre.x, color, nesting);
}

void PaintFlag(Drawing& d, std::string_view words) {
  std::string painted;
  for (const std::string& word : Norv::Extensions::Split(words, ' ')) {
    if (painted.empty()) PaintField(d, word[0], std::string_view(word).substr(1));
    else PaintSymbol(d, word, int(std::ranges::count(painted, word[0])));
    painted += word[0];
  }
}

Sprite FlagOf(std::string_view code, float, Color) {
  const auto flag =
      std::ranges::find_if(flags, [&](const Flag& one) { return code.size() == 2 && one.codes.find(code) != one.codes.npos; });
  if (flag == std::end(flags)) return {};
  return {.size = {width, height}, .paint = [words = flag->words](Drawing& d) { PaintFlag(d, words); }};
}

const SpriteFamily flagFamily("flag", &FlagOf);

}  // namespace
}  // namespace content::flags
