#include "content/pictures/Characters.h"
#include <algorithm>

using namespace engine;

namespace content::people {

const Person* FindPerson(std::string_view name) {
  static constexpr const Person* people[] = {&vorlan, &wrenna, &bastro, &dravin, &ivarde, &selvane, &dresk, &sarnoval, &varsk,
      &brakmor, &calvex, &zephra, &pindral, &jorvath};
  const auto* found = std::ranges::find(people, name, &Person::name);
  return found == std::end(people) ? nullptr : *found;
}

void PaintHair(Drawing& d, const Person& person, Corners corners, Vector2 parting) {
  faces::PaintHair(d, Path::Polygon(corners), person.face.hair, parting);
}

}  // namespace content::people
