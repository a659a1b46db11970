#pragma once
#include <optional>
#include <string_view>
#include "engine/interface/Drawing.h"

// The face that characters of the story and all drivers share: a few clear planes, lit from the left, turned a little towards the
// light. It is painted in units of a picture of 400 by 500, with the middle of the face at 200, 200. Left and right are those of
// the picture.
namespace content::faces {

constexpr float leftEyeX = 162, rightEyeX = 222, eyeY = 200;  // middles of the eyes
constexpr engine::Vector2 usualParting{184, 84};              // point from which the strands of the hair fall

// The features that don't depend on the mood. Lengths are in units; widths are half widths.
struct Features {
  engine::Color skin;
  engine::Color hair;
  engine::Color eyes;
  float temples = 64;
  float cheeks = 64;
  float jaw = 50;
  float chin = 25;
  float chinY = 300;  // y of the chin's lower edge
  float nose = 14;
  bool isFine = false;         // thin brows, long lashes, full lips
  float stubble = 0;           // 0 to 1
  std::optional<float> beard;  // length below the chin, if any
  float age = 0;               // depth of the wrinkles, 0 to 1
};

// The expression. Lengths are in units, unless the comment gives a range.
struct Expression {
  float innerBrow = 0;              // how far the inner ends of the brows are lowered
  float outerBrow = 0;              // the same for the outer ends
  float raisedBrow = 0;             // how far the left brow is raised; the right one is lowered a little
  float eyeOpening = 1;             // 0: shut, 1: as usual, 1.3: wide open
  float raisedCheeks = 0;           // how far the cheeks push the lower lids up, 0 to 1
  float smile = 0;                  // how far the corners of the mouth are raised; negative: lowered
  float mouthSlant = 0;             // how much lower the right corner of the mouth is
  float mouthOpening = 0;           // how far the mouth is open
  float leanDegrees = 0;            // by which the head leans to the right
  engine::Vector2 gaze{-2, -1.5f};  // offset of the pupils from the middle of the eyes
};

// Returns the expression for one of DStoryCharacter's moods, such as "Glad", and a neutral one for any other text. With
// "Glad_Talks" or "Glad_Blinks", the face also speaks or blinks.
Expression ExpressionOf(std::string_view mood);

// Returns the transform of a head that leans to one side. The neck stays in its place.
engine::Affine HeadTransform(const Expression& expression, float scale = 1);

void PaintFace(engine::Drawing& d, const Features& face, const Expression& expression);  // with ears and beard, without hair

// Paints the head's shadow on the clothes.
void PaintShadow(engine::Drawing& d, const engine::Path& torso);

// Paints hair in broad strands that fall from the parting.
void PaintHair(engine::Drawing& d, const engine::Path& shape, engine::Color hair, engine::Vector2 parting = usualParting);

// Adds a cold light from behind, on the right, to the edges of everything that is already painted. Without it, characters in black
// would hardly be visible on dark panels.
void LightEdges(engine::Drawing& d);

// Paints the background of a head, with round corners, in a picture of 320 by 320.
void PaintFrame(engine::Drawing& d, engine::Color color);

}  // namespace content::faces
