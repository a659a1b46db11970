#pragma once
#include <string_view>
#include "engine/interface/Drawing.h"

// The face that the people of the story and all drivers share: a few clear planes, lit from the left, turned a little towards the
// light. It is painted in units of a picture of 400 by 500 that has its middle at 200, 200.
namespace content::faces {

// What stays the same whatever somebody says. Lengths in units; widths are halves.
struct Features {
  engine::Colour skin, hair, eyes;
  float temples = 64, cheeks = 64, jaw = 50, chin = 25, low = 300;  // from the temples down; where the chin ends
  float nose = 14;
  bool isFine = false;  // thin brows, long lashes, full lips
  float stubble = 0;    // 0 to 1
  float beard = -1;     // how far it hangs below the chin; below 0: none
  float age = 0;        // how deep its lines are, 0 to 1
};

// What changes.
struct Look {
  float inner = 0, outer = 0;       // how far the ends of the brows go down
  float raised = 0;                 // how far the left brow alone goes up
  float lids = 1;                   // how far the eyes are open; 0: shut
  float cheeks = 0;                 // how far they push the lower lids up
  float smile = 0;                  // up at the corners of the mouth; below 0: down
  float slant = 0;                  // of the mouth: its right corner is so much lower
  float open = 0;                   // the mouth
  float turn = 0;                   // of the head, in degrees: above 0 to the right
  engine::Vector2 gaze{-2, -1.5f};  // where the pupils are
};

// By the names of DStoryCharacter's moods, with "_Talks" or "_Blinks" behind them for as long as that takes.
Look LookOf(std::string_view mood);

// Turned on its neck; larger than it is drawn, if wanted.
engine::Affine PlaceOfHead(const Look& look, float large = 1);

void PaintFace(engine::Drawing& d, const Features& face, const Look& look);  // with its ears

// What the head throws on what they wear.
void PaintShadow(engine::Drawing& d, const engine::Path& torso);

// In broad strands that fall away from where it is parted.
void PaintHair(engine::Drawing& d, const engine::Path& shape, engine::Colour hair, engine::Vector2 parting = {184, 84});

// At the end, around all that is painted: a cold light from behind, on the right. Without it, whoever wears black is lost in
// dark panels.
void LightEdges(engine::Drawing& d);

// Behind a head, and around it: the round corners of a picture of 320 by 320.
void PaintFrame(engine::Drawing& d, engine::Colour ground);

}  // namespace content::faces
