#include "content/pictures/People.h"
#include "content/PathParts.h"
#include "content/pictures/Clothes.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::people {
namespace {

void PaintNeckAndTorso(Drawing& d, const Person& person) {
  const Color skin = person.face.skin;
  const Paint neckPaint = Paint::Down(skin.Darker(.42f), skin.Darker(.15f), 296, 346);  // dark below the chin
  FillPolygon(d, {{158, 262}, {242, 262}, {252, 326}, {200, 372}, {148, 326}}, neckPaint);
  d.Fill(TorsoPath(person), ClothPaint(person.cloth));
  person.paintClothes(d, person);
  ShadeTorso(d, person);
}

void PaintPerson(Drawing& d, const Person& person, std::string_view mood) {
  faces::Expression expression = faces::ExpressionOf(mood);
  expression.innerBrow += person.browDrop;
  expression.smile += person.mouthLift;

  constexpr float headScale = 1.16f;  // a large head shows the mood better
  constexpr float roomForHair = 22;   // how far the whole bust moves down
  const Affine pictureTransform = d.transform;
  const Affine bodyTransform = pictureTransform * Affine({1, 0}, {0, 1}, {0, roomForHair});
  const Affine headTransform = bodyTransform * faces::HeadTransform(expression, headScale);

  d.transform = headTransform;
  if (person.paintBehind) person.paintBehind(d, person);

  d.transform = bodyTransform;
  PaintNeckAndTorso(d, person);

  d.transform = headTransform;
  faces::PaintFace(d, person.face, expression);
  person.paintFront(d, person);

  d.transform = pictureTransform;
  faces::LightEdges(d);
}

// Makes the sprite of a bust: "person/Vorlan", or "person/Vorlan_Grave" with a mood, see faces::ExpressionOf. The number and the
// colour that the name of a sprite can contain have no meaning here.
Sprite Portrait(std::string_view nameAndMood, float /*number*/, Color /*color*/) {
  const auto [name, mood] = SplitAt(nameAndMood, '_');
  const Person* person = FindPerson(name);
  if (!person) return {};
  return {.size = {400, 500}, .paint = [person, mood = mood](Drawing& d) { PaintPerson(d, *person, mood); }};
}

// Paints a character's head in the same frame as the heads of all other drivers.
void PaintHead(Drawing& d, const Person& person) {
  constexpr float scale = .92f;
  constexpr Vector2 offset{-24, -28};  // brings the head from the middle of a bust into the middle of the smaller frame
  d.transform = Affine({scale, 0}, {0, scale}, offset);
  PaintPerson(d, person, /*mood=*/"");
  d.transform = {};
  faces::PaintFrame(d, Hex(0x35576E));
}

// Makes the sprite of a head: "head/Varsk".
Sprite Head(std::string_view name, float /*number*/, Color /*color*/) {
  const Person* person = FindPerson(name);
  if (!person) return {};
  return {.size = {320, 320}, .paint = [person](Drawing& d) { PaintHead(d, *person); }};
}

const SpriteFamily personFamily("person", &Portrait), headFamily("head", &Head);

}  // namespace
}  // namespace content::people
