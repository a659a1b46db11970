#pragma once
#include <string_view>
#include "content/pictures/Faces.h"

// The characters of the story: busts of a few clear planes, lit from the left, each with a silhouette of its own.
//   People.cpp      paints a character in a certain mood
//   Clothes.cpp     the body and what they wear
//   Characters.h    the looks of each character
namespace content::people {

// The look of a character. Lengths in units of a picture of 400 by 500; the middle of the face is at 200, 200.
struct Person {
  // ---- required
  std::string_view name;
  faces::Features face;
  engine::Color cloth;
  engine::Color trim;  // second colour of the clothes
  float halfShoulderWidth;
  void (*paintClothes)(engine::Drawing&, const Person&);
  void (*paintFront)(engine::Drawing&, const Person&);  // hair, hats and glasses in front of the face

  // ---- optional
  void (*paintBehind)(engine::Drawing&, const Person&) = nullptr;  // hair, hood or collar behind the head
  float shoulderDrop = 0;                                          // how much lower the shoulders are than usual
  float browDrop = 0;                                              // how far the brows are lowered in a neutral mood
  float mouthLift = 0;                                             // how far the corners of the mouth are raised in a neutral mood
};

// Returns the character with that name, or null.
const Person* FindPerson(std::string_view name);

}  // namespace content::people
