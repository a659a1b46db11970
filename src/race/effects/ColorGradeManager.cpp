/*
 * Maps a level's place to the gradings its races may use; a place without an entry gets an empty
 * list.
 */
#include "race/effects/ColorGradeManager.h"

const std::vector<COLORGRADE_ENVIRONMENT>& ColorGradeManager::GradingsOf(DLevel::eEnvironment enviro) {
  using enum COLORGRADE_ENVIRONMENT;
  using Place = DLevel::eEnvironment;
  static const std::map<Place, std::vector<COLORGRADE_ENVIRONMENT>> gradings = {
      {Place::LosAngeles, {cgScheme_LA, cgScheme_LADusk}}, {Place::Siberia, {cgScheme_siberiaB, cgScheme_SIOvercast, cgScheme_SIDay}},
      {Place::Cuba, {cgScheme_cuba}}, {Place::Tokyo, {cgScheme_tokyo}}};
  // Static because the function returns a reference, which must outlive the call.
  static const std::vector<COLORGRADE_ENVIRONMENT> none;
  const auto found = gradings.find(enviro);
  return found == gradings.end() ? none : found->second;
}
