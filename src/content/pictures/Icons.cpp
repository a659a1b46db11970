// Icons: "icon/cash". They are painted in a square of 64 by 64 units; x points right, and y down from the top.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::icons {
namespace {

constexpr Color white = colors::White;

using Points = std::initializer_list<Vector2>;
void DrawLine(Drawing& d, Points points, float thickness) { d.Stroke(Path::Polygon(points), thickness, white); }

// Returns a point on a circle round the icon's middle, clockwise from the top.
Vector2 PointAround(float degrees, float radius) {
  return Vector2(32, 32) + radius * Vector2(std::sin(degrees * Deg2Rad), -std::cos(degrees * Deg2Rad));
}

constexpr Vector2 goldBars[] = {{17, 11}, {1.5f, 33}, {32.5f, 33}};  // upper left corners: one bar lies on two others

// Paints the symbol of gold in a single colour.
void PaintBars(Drawing& d, Color color) {
  const Path front = Path::Polygon({{3, 8}, {27, 8}, {30, 19}, {0, 19}});
  const Path top = Path::Polygon({{5, 0}, {25, 0}, {26.6f, 5.5f}, {3.4f, 5.5f}});
  for (Vector2 position : goldBars) {
    d.Fill(front.Moved(position.x, position.y), color);
    d.Fill(top.Moved(position.x, position.y), color);
  }
}

// Paints the symbol of cash in a single colour: a note with a coin on it.
void PaintNote(Drawing& d, Color color) {
  const Path note = Path::Rectangle(3, 14, 58, 36, 5), gapRoundCoin = Path::Circle(32, 32, 11), coin = Path::Circle(32, 32, 6);
  d.Fill(Path(note).Append(gapRoundCoin), color);
  d.Fill(coin, color);
}

enum Coloring {
  Colored,
  Plain  // white, so that the interface can tint it
};
struct PaintedIcon {
  std::string_view name;
  Coloring coloring;
  void (*paint)(Drawing&);
};

const PaintedIcon icons[] = {
    // ---- classes of cars
    {"classic", Plain,
        [](Drawing& d) {  // a round lamp
          d.Outline(Path::Circle(32, 32, 25), 5, white);
          d.Fill(Path::Circle(32, 32, 13), white);
        }},
    {"muscle", Plain,
        [](Drawing& d) {  // cylinders in a V
          for (float side : {-1.f, 1.f}) {
            DrawLine(d, {{32 + side * 5, 54}, {32 + side * 17, 14}}, 7);
            DrawLine(d, {{32 + side * 5, 50}, {32 + side * 26, 24}}, 7);
          }
        }},
    {"street", Plain,
        [](Drawing& d) {  // a road into the distance
          DrawLine(d, {{8, 56}, {25, 10}}, 6);
          DrawLine(d, {{56, 56}, {39, 10}}, 6);
          DrawLine(d, {{32, 56}, {32, 44}}, 5);
          DrawLine(d, {{32, 35}, {32, 27}}, 4);
          DrawLine(d, {{32, 19}, {32, 14}}, 3);
        }},
    {"sport", Plain,
        [](Drawing& d) {
          for (float x : {12.f, 32.f}) DrawLine(d, {{x, 14}, {x + 18, 32}, {x, 50}}, 7);
        }},
    {"super", Plain,
        [](Drawing& d) {
          for (float x : {6.f, 22.f, 38.f}) DrawLine(d, {{x, 12}, {x + 18, 32}, {x, 52}}, 6);
        }},
    {"hyper", Plain,
        [](Drawing& d) {
          d.Fill(Path::Polygon({{38, 4}, {12, 36}, {29, 36}, {24, 60}, {52, 26}, {35, 26}}), white);
        }},

    // ---- money, points and prizes
    {"cash", Colored,
        [](Drawing& d) {  // two notes, a bit apart
          const Color light = Color::Hex(0x8CEB6B), deep = Color::Hex(0x2E9E3F);
          const Path rearNote = Path::Polygon({{12, 10}, {62, 16}, {58, 44}, {8, 38}});
          const Path frontNote = Path::Rectangle(3, 20, 56, 34, 5), printedFrame = Path::Rectangle(8, 25, 46, 24, 3);
          d.Fill(rearNote, deep.Darker(.35f));
          d.Fill(frontNote, Paint::Down(light, deep, 20, 54));
          d.Outline(printedFrame, 2.4f, deep.Darker(.3f));
          d.Fill(Path::Circle(31, 37, 8.5f), deep.Darker(.3f));
          d.Fill(Path::Circle(31, 37, 4.5f), light);
        }},
    {"cash-plain", Plain, [](Drawing& d) { PaintNote(d, white); }},
    {"cash-black", Colored, [](Drawing& d) { PaintNote(d, colors::Ink); }},
    {"gold", Colored,
        [](Drawing& d) {  // three bars
          const Path front = Path::Polygon({{5, 0}, {25, 0}, {30, 19}, {0, 19}});
          const Path top = Path::Polygon({{5, 0}, {25, 0}, {26.6f, 6}, {3.4f, 6}});
          for (Vector2 position : goldBars) {
            d.Fill(front.Moved(position.x, position.y),
                Paint::Down(Color::Hex(0xFFC21A), Color::Hex(0xD97A00), position.y, position.y + 19));
            d.Fill(top.Moved(position.x, position.y), Color::Hex(0xFFF0A0));
          }
        }},
    {"gold-plain", Plain, [](Drawing& d) { PaintBars(d, white); }},
    {"gold-black", Colored, [](Drawing& d) { PaintBars(d, colors::Ink); }},
    {"star", Colored,
        [](Drawing& d) {
          d.Fill(Path::Star(32, 36, 30, 13.4f), Color::Hex(0xB06A00));
          d.Fill(Path::Star(32, 33, 30, 13.4f), Paint::Down(Color::Hex(0xFFEE66), Color::Hex(0xFFB400), 4, 58));
        }},
    {"respect", Plain,
        [](Drawing& d) { d.Fill(Path::Circle(32, 32, 29).Append(Path::Star(32, 33, 19, 8.5f)), white); }},  // as on the coin
    {"power", Colored,
        [](Drawing& d) {  // a bolt in a hexagon
          const Path hexagon = Path::Polygon({{32, 2}, {58.5f, 17}, {58.5f, 47}, {32, 62}, {5.5f, 47}, {5.5f, 17}});
          const Path bolt = Path::Polygon({{37, 10}, {18, 36}, {30, 36}, {26, 54}, {46, 27}, {34, 27}});
          d.Fill(hexagon, Paint::Down(Color::Hex(0x58C4FF), Color::Hex(0x0B6FD0), 2, 62));
          d.Fill(bolt, white);
        }},
    {"card", Colored,
        [](Drawing& d) {  // two cards of a car, one behind the other
          const Color blue = Color::Hex(0x2C6FB0);
          const Path rearCard = Path::Polygon({{24, 3}, {58, 12}, {47, 54}, {13, 45}});
          const Path frontCard = Path::Rectangle(8, 12, 35, 48, 5);
          const Path arrowhead = Path::Polygon({{25.5f, 22}, {38, 46}, {25.5f, 40}, {13, 46}});  // stands for a car
          d.Fill(rearCard, blue);
          d.Fill(frontCard, Paint::Down(Color::Hex(0xF4F8FC), Color::Hex(0xB9C8D8), 12, 60));
          d.Fill(arrowhead, blue);
        }},
    {"case", Plain,
        [](Drawing& d) {
          const Points handle = {{24, 20}, {24, 12}, {40, 12}, {40, 20}};
          const Path leftGap = Path::Rectangle(5, 34, 21, 3.5f), rightGap = Path::Rectangle(38, 34, 21, 3.5f);  // below the lid
          DrawLine(d, handle, 5);
          d.Fill(Path::Rectangle(5, 19, 54, 36, 5).Append(leftGap).Append(rightGap), white);
        }},
    {"cup", Plain,
        [](Drawing& d) {
          const Points leftHandle = {{16, 14}, {7, 14}, {8, 24}, {18, 31}}, rightHandle = {{48, 14}, {57, 14}, {56, 24}, {46, 31}};
          DrawLine(d, leftHandle, 5);
          DrawLine(d, rightHandle, 5);
          Path cup;
          cup.Move(15, 7).Line(49, 7).Line(48, 22).Curve(46, 36, 36, 39).Line(36, 48).Line(46, 51).Line(46, 57);  // right half
          cup.Line(18, 57).Line(18, 51).Line(28, 48).Line(28, 39).Curve(18, 36, 16, 22);                          // left half
          d.Fill(cup, white);
        }},

    // ---- cars and races
    {"car", Plain,
        [](Drawing& d) {  // a car from the front, with windscreen and lamps cut out
          const Path windscreen = Path::Polygon({{21, 26}, {25, 17}, {39, 17}, {43, 26}});
          const Path leftLamp = Path::Rectangle(12, 34, 11, 6, 2), rightLamp = Path::Rectangle(41, 34, 11, 6, 2);
          Path body;
          body.Move(14, 28).Line(20, 13).Curve(21, 11, 24, 11).Line(40, 11).Curve(43, 11, 44, 13).Line(50, 28);  // the cabin
          body.Curve(57, 30, 57, 36).Line(57, 49).Line(7, 49).Line(7, 36).Curve(7, 30, 14, 28);                  // below the cabin
          d.Fill(body.Append(windscreen).Append(leftLamp).Append(rightLamp), white);
          for (float x : {9.f, 45.f}) {
            const Path wheel = Path::Rectangle(x, 49, 10, 7, 2);
            d.Fill(wheel, white);
          }
        }},
    {"wheel", Plain,
        [](Drawing& d) {
          d.Outline(Path::Circle(32, 32, 25), 9, white);
          for (float spoke = 0; spoke < 360; spoke += 72) DrawLine(d, {{32, 32}, PointAround(spoke, 20)}, 6);
        }},
    {"flag", Plain,
        [](Drawing& d) {  // chequered
          constexpr int columns = 4, rows = 3;
          constexpr float square = 10;
          const Path pole = Path::Rectangle(9, 5, 6, 55, 2);
          d.Fill(pole, white);
          for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) {
              const float x = 18 + float(column) * square, y = 7 + float(row) * square;
              const bool isFaint = (column + row) % 2 != 0;
              d.Fill(Path::Rectangle(x, y, square, square), white.TimesAlpha(isFaint ? .35f : 1));
            }
        }},
    {"versus", Plain,
        [](Drawing& d) {  // two pennants crossed
          for (float side : {-1.f, 1.f}) {
            const Points pole = {{32 - side * 20, 58}, {32 + side * 14, 8}};
            const Path pennant = Path::Polygon({{32 + side * 11, 5}, {32 + side * 31, 15}, {32 + side * 2, 26}});
            DrawLine(d, pole, 5.5f);
            d.Fill(pennant, white);
          }
        }},
    {"repair", Plain,
        [](Drawing& d) {  // a spanner
          d.Stroke(Path::Arc(44, 20, 12, 80, 370), 9, white);
          DrawLine(d, {{36, 28}, {11, 53}}, 11);
        }},

    // ---- buttons
    {"check", Plain,
        [](Drawing& d) {
          DrawLine(d, {{12, 34}, {26, 48}, {52, 18}}, 9);
        }},
    {"close", Plain,
        [](Drawing& d) {
          DrawLine(d, {{16, 16}, {48, 48}}, 8);
          DrawLine(d, {{48, 16}, {16, 48}}, 8);
        }},
    {"back", Plain,
        [](Drawing& d) {
          DrawLine(d, {{40, 12}, {20, 32}, {40, 52}}, 8);
        }},
    {"arrow", Plain,
        [](Drawing& d) {
          DrawLine(d, {{24, 12}, {44, 32}, {24, 52}}, 8);
        }},
    {"link-out", Plain,
        [](Drawing& d) {  // an arrow out of a frame
          const Points frame = {{30, 12}, {10, 12}, {10, 54}, {52, 54}, {52, 36}}, shaft = {{28, 36}, {52, 12}};
          const Path arrowhead = Path::Polygon({{36, 5}, {59, 5}, {59, 28}});
          DrawLine(d, frame, 6);
          DrawLine(d, shaft, 6);
          d.Fill(arrowhead, white);
        }},
    {"plus", Plain,
        [](Drawing& d) {
          DrawLine(d, {{32, 12}, {32, 52}}, 10);
          DrawLine(d, {{12, 32}, {52, 32}}, 10);
        }},
    {"undo", Plain,
        [](Drawing& d) {
          d.Stroke(Path::Arc(34, 34, 19, -60, 200), 7, white);
          d.Fill(Path::Polygon({{3, 25}, {27, 8}, {27, 38}}), white);
        }},
    {"bin", Plain,
        [](Drawing& d) {
          const Points lid = {{10, 16}, {54, 16}}, handle = {{24, 8}, {40, 8}};
          const Path leftGroove = Path::Rectangle(25, 31, 4, 22), rightGroove = Path::Rectangle(35, 31, 4, 22);
          DrawLine(d, lid, 6);
          DrawLine(d, handle, 6);
          d.Fill(Path::Polygon({{14, 24}, {50, 24}, {46, 60}, {18, 60}}).Append(leftGroove).Append(rightGroove), white);
        }},
    {"random", Plain,
        [](Drawing& d) {  // a die
          Path die = Path::Rectangle(7, 7, 50, 50, 11);
          for (Vector2 eye : {Vector2(20, 20), Vector2(44, 20), Vector2(32, 32), Vector2(20, 44), Vector2(44, 44)})
            die.Append(Path::Circle(eye.x, eye.y, 5.2f));
          d.Fill(die, white);
        }},
    {"presets", Plain,
        [](Drawing& d) {  // pictures in a pile, a heart on the first
          const Path third = Path::Rectangle(16, 4, 32, 5, 2), second = Path::Rectangle(10, 13, 44, 5, 2);
          const Path heart =
              Path().Move(32, 55).Curve(14, 44, 20, 33).Curve(27, 27, 32, 36).Curve(37, 27, 44, 33).Curve(50, 44, 32, 55);
          d.Fill(third, white.TimesAlpha(.45f));
          d.Fill(second, white.TimesAlpha(.7f));
          d.Fill(Path::Rectangle(4, 22, 56, 38, 6).Append(heart), white);
        }},
    {"heart", Plain,
        [](Drawing& d) {
          Path heart;
          heart.Move(32, 58).Curve(2, 38, 6, 20).Curve(12, 4, 26, 10).Curve(31, 13, 32, 19);  // left half
          heart.Curve(33, 13, 38, 10).Curve(52, 4, 58, 20).Curve(62, 38, 32, 58);             // right half
          d.Fill(heart, white);
        }},
    {"upgrade", Plain,
        [](Drawing& d) {
          for (float y : {30.f, 52.f}) DrawLine(d, {{10, y}, {32, y - 20}, {54, y}}, 9);
        }},

    // ---- signs
    {"info", Plain,
        [](Drawing& d) {
          const Path dot = Path::Circle(32, 18, 4.5f), stroke = Path::Rectangle(28, 27, 8, 22, 2);
          d.Fill(Path::Circle(32, 32, 29).Append(dot).Append(stroke), white);
        }},
    {"alert", Plain,
        [](Drawing& d) {  // a triangle with a stroke and a dot cut out
          Path sign;
          sign.Move(32, 5).Curve(36, 5, 38, 9).Line(61, 52).Curve(64, 59, 57, 59);  // right half
          sign.Line(7, 59).Curve(0, 59, 3, 52).Line(26, 9).Curve(28, 5, 32, 5);     // left half
          const Path stroke = Path::Rectangle(28.5f, 21, 7, 19, 3.5f), dot = Path::Circle(32, 48.5f, 4.2f);
          d.Fill(sign.Append(stroke).Append(dot), white);
        }},
    {"lock", Plain,
        [](Drawing& d) {
          const Path shackle = Path::Arc(32, 26, 13, -90, 90), keyhole = Path::Circle(32, 40, 5);
          d.Stroke(shackle, 6.5f, white);
          d.Fill(Path::Rectangle(12, 27, 40, 30, 5).Append(keyhole), white);
        }},
    {"key", Plain,
        [](Drawing& d) {
          const Points shaft = {{31, 32}, {60, 32}}, shortTooth = {{46, 32}, {46, 44}}, longTooth = {{57, 32}, {57, 46}};
          d.Outline(Path::Circle(19, 32, 12), 7, white);
          DrawLine(d, shaft, 7);
          DrawLine(d, shortTooth, 6);
          DrawLine(d, longTooth, 6);
        }},
    {"missing", Plain,
        [](Drawing& d) {  // a frame with a hill and a sun, crossed out
          d.Outline(Path::Rectangle(8, 12, 48, 40, 6), 5, white);
          d.Fill(Path::Circle(21, 25, 4), white);
          DrawLine(d, {{10, 58}, {54, 6}}, 5);
        }},
    {"clock", Plain,
        [](Drawing& d) {
          d.Outline(Path::Circle(32, 32, 25), 7, white);
          DrawLine(d, {{32, 18}, {32, 33}, {42, 39}}, 6);
        }},
    {"finger", Colored,
        [](Drawing& d) {  // a hand that points up; its tip is at 23, 3
          Path hand;
          hand.Move(17, 9).Curve(17, 3, 23, 3).Curve(29, 3, 29, 9).Line(29, 27);                    // the finger
          hand.Line(49, 32).Curve(55, 34, 54, 40).Line(50, 56).Curve(49, 61, 44, 61).Line(27, 61);  // the fist
          hand.Curve(23, 61, 20, 57).Line(6, 40).Curve(5, 35, 10, 34).Line(17, 40);                 // the thumb
          d.Fill(hand.Moved(1.5f, 2), Color{0, 0, 0, .5f}, 2);
          d.Fill(hand, Paint::Across(white, Color::Hex(0xC9D2DB), 8, 54));
          d.Outline(hand, 2.2f, colors::Ink);
          for (float x : {36.f, 43.f}) DrawLine(d, {{x, 34}, {x, 42}}, 1.6f);
        }},

    // ---- screens and services
    {"cart", Plain,
        [](Drawing& d) {
          const Points frame = {{5, 12}, {14, 12}, {22, 42}, {50, 42}};
          const Path basket = Path::Polygon({{17, 18}, {59, 18}, {52, 36}, {22, 36}});
          DrawLine(d, frame, 6);
          d.Fill(basket, white);
          for (float wheelX : {26.f, 46.f}) d.Fill(Path::Circle(wheelX, 52, 5), white);
        }},
    {"news", Plain,
        [](Drawing& d) {  // a folded paper: a picture and lines cut out
          Path page = Path::Rectangle(5, 11, 44, 44, 4);
          const Path picture = Path::Rectangle(12, 19, 13, 13), fold = Path::Rectangle(52, 20, 7, 35, 3);
          page.Append(picture);
          for (float y : {19.f, 28.f}) page.Append(Path::Rectangle(30, y, 13, 4));  // lines beside the picture
          for (float y : {38.f, 46.f}) page.Append(Path::Rectangle(12, y, 31, 4));  // lines below it
          d.Fill(page, white);
          d.Fill(fold, white);
        }},
    {"crew", Plain,
        [](Drawing& d) {  // a person in front of two others
          for (float x : {14.f, 50.f}) {
            const Path head = Path::Circle(x, 24, 8), shoulders = Path::Rectangle(x - 12, 35, 24, 18, 8);
            d.Fill(head, white.TimesAlpha(.6f));
            d.Fill(shoulders, white.TimesAlpha(.6f));
          }
          const Path head = Path::Circle(32, 20, 11), shoulders = Path::Rectangle(16, 34, 32, 24, 11);
          d.Fill(head, white);
          d.Fill(shoulders, white);
        }},
    {"gear", Plain,
        [](Drawing& d) {
          Path teeth;
          constexpr int corners = 32;  // four for each of the eight teeth
          for (int i = 0; i < corners; ++i) {
            const bool isOnTooth = i % 4 < 2;
            const float degrees = (float(i) - .5f) * 360 / corners, radius = isOnTooth ? 29 : 22;
            const Vector2 position = PointAround(degrees, radius);
            if (i == 0) teeth.Move(position.x, position.y);
            else teeth.Line(position.x, position.y);
          }
          d.Fill(teeth.Append(Path::Circle(32, 32, 9)), white);
        }},
    {"camera", Plain,
        [](Drawing& d) {
          const Path viewfinder = Path::Polygon({{20, 19}, {25, 9}, {39, 9}, {44, 19}});
          const Path gapRoundLens = Path::Circle(32, 37, 13), lens = Path::Circle(32, 37, 8);
          d.Fill(Path::Rectangle(4, 18, 56, 38, 7).Append(viewfinder).Append(gapRoundLens), white);
          d.Fill(lens, white);
        }},
    {"video", Plain,
        [](Drawing& d) {
          const Path playSymbol = Path::Polygon({{25, 21}, {44, 32}, {25, 43}});
          d.Fill(Path::Rectangle(4, 10, 56, 44, 9).Append(playSymbol), white);
        }},
};

Sprite Icon(std::string_view name, float /*number*/, Color /*color*/) {
  for (const PaintedIcon& icon : icons)
    if (icon.name == name) return {.size = {64, 64}, .paint = icon.paint, .takesTextColor = icon.coloring == Plain};
  return {};
}

const SpriteFamily iconFamily("icon", &Icon);

}  // namespace
}  // namespace content::icons
