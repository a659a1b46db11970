#pragma once
#include "content/pictures/Clothes.h"

// The looks of each character of the story: hair, hats, and other features by which players recognise them. To add a character,
// declare it here, and add it to the list in Characters.cpp.
namespace content::people {

// ---- in CrewMembers.cpp
extern const Person vorlan;
extern const Person wrenna;
extern const Person bastro;
extern const Person dravin;
extern const Person ivarde;

// ---- in CriminalsAndAgents.cpp
extern const Person selvane;
extern const Person dresk;
extern const Person sarnoval;
extern const Person varsk;
extern const Person brakmor;

// ---- in StreetRacers.cpp
extern const Person calvex;
extern const Person zephra;
extern const Person pindral;
extern const Person jorvath;

// Paints hair in the character's colour.
void PaintHair(engine::Drawing& d, const Person& person, Corners corners, engine::Vector2 parting = faces::usualParting);

}  // namespace content::people
