// Flags of countries, as simple as a small picture needs them: "flag/de".
#include <map>
#include "core/extensions/TextExtensions.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::flags {
namespace {

// A flag described in words. The first word is its field with the colours: -abc rows, |abc columns, +abc a cross left of the
// middle, #abc one in the middle, %abcd quarters, /ab and ~ab halves on either side of a rising or falling line. The others are
// symbols on the field, see PaintSymbol().
struct Flag {
  std::string_view codes, words;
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
const std::map<char, Vector2> symbolPositions{{'h', {9, 20}}, {'l', {20, 20}}, {'f', {45, 20}}, {'u', {30, 7}}, {'c', {14, 10}},
    {'d', {14, 30}}, {'g', {46, 10}}, {'p', {45, 30}}};

// Paints a symbol from its kind, colour and place. previous: number of symbols of that kind already painted, within which it lies
void PaintSymbol(Drawing& d, std::string_view word, int previous) {
  const Color color = word.size() > 1 ? ColorOf(word[1]) : Color();
  const Vector2 position = word.size() > 2 ? symbolPositions.at(word[2]) : Vector2(width, height) / 2.f;
  const float x = position.x, y = position.y, shrink = float(previous);
  const auto dots = [&](std::initializer_list<Vector2> points, float size) {
    for (Vector2 dot : points) d.Fill(Path::Star(x + dot.x, y + dot.y, size, size * .5f), color);
  };
  switch (word[0]) {
    // shapes
    case 'o': return d.Fill(Path::Circle(x, y, 5.5f), color);
    case 'O': return d.Fill(Path::Circle(x, y, 11), color);
    case 'y': return d.Fill(Path::Arc(x, y, 11, 90, 270), color);  // the lower half of a disc
    case 's': return d.Fill(Path::Star(x, y, 6.5f, 2.6f), color);
    case 'S': return d.Fill(Path::Star(x, y, 12, 4.8f), color);
    case '3': return d.Fill(Path::Star(x, y, 13, 3, 3), color);
    case '6': return d.Fill(Path::Star(x, y, 8, 4.6f, 6), color);
    case 'j': return d.Fill(Path::Star(x, y, 7.5f, 5, 14), color);  // a sun
    case 'l': return d.Fill(Path::Star(x, y, 9, 4.5f), color);      // a leaf, a flower
    case 'k': return d.Fill(Path::Polygon({{x, y - 7}, {x + 5, y}, {x, y + 7}, {x - 5, y}}), color);
    case 'K': return d.Fill(Path::Polygon({{x, y - 16}, {x + 25, y}, {x, y + 16}, {x - 25, y}}), color);
    case '^':
      return d.Fill(Path::Polygon({{x, y - 12 + 4 * shrink}, {x + 10 - 2 * shrink, y + 9}, {x - 10 + 2 * shrink, y + 9}}), color);
    case 'v':
      return d.Fill(
          Path().Move(x - 5, y - 6).Line(x + 5, y - 6).Line(x + 5, y).Curve(x + 5, y + 5, x, y + 7).Curve(x - 5, y + 5, x - 5, y),
          color);
    case 'e':  // a bird with open wings
      return d.Fill(Path::Polygon({{x, y - 8}, {x + 2, y - 4}, {x + 10, y - 7}, {x + 7, y + 2}, {x + 2, y + 3}, {x + 4, y + 8},
                        {x - 4, y + 8}, {x - 2, y + 3}, {x - 7, y + 2}, {x - 10, y - 7}, {x - 2, y - 4}}),
          color);
    case 'm':  // a moon that holds a star
      d.Stroke(Path::Arc(x - 3, y, 7, 130, 410), 3, color);
      return d.Fill(Path::Star(x + 4, y, 4, 1.6f), color);
    case '+': d.Fill(Path::Rectangle(x - 3, y - 9, 6, 18), color); return d.Fill(Path::Rectangle(x - 9, y - 3, 18, 6), color);
    case '=':  // writing, and a sword below it
      d.Fill(Path::Rectangle(x - 14, y - 8, 28, 8, 2), color);
      return d.Fill(Path::Rectangle(x - 12, y + 5, 24, 2), color);
    // several
    case '.': return dots({{-12, 0}, {0, 0}, {12, 0}}, 4);
    case 'n': return dots({{0, -8}, {-6, -1}, {6, -3}, {0, 8}}, 3.2f);
    case ':': return dots({{-20, -12}, {20, -12}, {-20, 12}, {20, 12}}, 4);
    case 'c':
      for (float a = 0; a < 6.2f; a += .785f) d.Fill(Path::Circle(x + 7 * std::sin(a), y + 7 * std::cos(a), 1.5f), color);
      return;
    case '&':
      for (int i = 0; i < 15; ++i) d.Fill(Path::Circle(4 + float(i % 5) * 4.5f, 4 + float(i / 5) * 6.5f, 1), color);
      return;
    // parts of the field
    case 't': return d.Fill(Path::Polygon({{0, 2 * shrink}, {27 - 5 * shrink, 20}, {0, 40 - 2 * shrink}}), color);
    case 'T': return d.Fill(Path::Polygon({{60, 2 * shrink}, {33 + 5 * shrink, 20}, {60, 40 - 2 * shrink}}), color);
    case '>': return d.Fill(Path::Polygon({{0, 2 * shrink}, {60 - 5 * shrink, 20}, {0, 40 - 2 * shrink}}), color);
    case 'b': return d.Fill(Path::Rectangle(0, 0, 16, height), color);
    case 'z':
      return d.Fill(Path::Polygon({{0, 0}, {16, 0}, {22, 4}, {16, 8}, {22, 12}, {16, 16}, {22, 20}, {16, 24}, {22, 28}, {16, 32},
                        {22, 36}, {16, 40}, {0, 40}}),
          color);
    case 'q': return d.Fill(Path::Rectangle(0, 0, 27, height * 7 / 13), color);
    case 'i': return d.Fill(Path::Rectangle(x - 4, 0, 8, height), color);
    case 'I': return PaintCross(d, x, 6, color);
    case 'd':
    case 'D': return PaintDiagonal(d, word[0] == 'd', 13 - 5 * shrink, color);
    case 'x':
      for (bool rises : {false, true}) PaintDiagonal(d, rises, 7, color);
      return;
    case 'B': return d.Fill(Path::Rectangle(0, 0, width, height).Append(Path::Rectangle(5, 5, width - 10, height - 10)), color);
    case 'U': return PaintUnion(d);
    case 'u': {
      const Affine previousTransform = std::exchange(d.transform, d.transform * Affine({.5f, 0}, {0, .5f}, {0, 0}));
      PaintUnion(d);
      d.transform = previousTransform;
    }
  }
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
