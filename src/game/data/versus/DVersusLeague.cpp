/*
 * Works out which case each finishing position of a versus league wins, and finds leagues by their
 * races or place. ParseCaseData runs from Init and combines the two columns of ids and types into
 * casesPerPosition; the lookups read only that list, so they find no cases before Init.
 * TryGetCaseForRacePosition counts from 1, while GetRewardCase builds on it and counts from 0.
 */
#include "game/data/versus/DVersusLeague.h"
#include "core/extensions/EnumHelpers.h"
#include "engine/core/Log.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/profile/Storage.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "toolkit/widgets/StringHelpers.h"

static eCaseType ParseCaseType(const std::string& name) {
  // MAX marks a name that can't be parsed. It is logged and becomes None, so the position wins no
  // case unless an id gives one.
  const eCaseType type = EnumHelpers::ToEnum(name, eCaseType::MAX);
  if (type != eCaseType::MAX) return type;
  engine::LogError("[DVersusLeage] Unable to parse case type: " + name);
  return eCaseType::None;
}

// id and type: cells of the sheet. The type only counts if there is no case with the id.
static DVersusLeague::CaseData ParseCase(const std::string& id, const std::string& type) {
  const Row<DCase> specificCase = id.empty() ? nullptr : DCase::GetCase(id);
  if (specificCase) return {.Type = specificCase->caseType, .Case = specificCase};
  return {.Type = type.empty() ? eCaseType::None : ParseCaseType(type), .Case = nullptr};
}

void DVersusLeague::ParseCaseData() {
  const auto cellOf = [](const std::vector<std::string>& cells, size_t index) { return index < cells.size() ? cells[index] : ""; };
  // Cleared first, so that parsing again doesn't append to old entries.
  casesPerPosition.clear();
  FinishPositionsTheGiveCases = 0;
  // The columns may differ in length; a missing cell counts as empty.
  for (size_t i = 0; i < std::max(caseIdsPerPosition.size(), caseTypesPerPosition.size()); ++i) {
    casesPerPosition.push_back(ParseCase(cellOf(caseIdsPerPosition, i), cellOf(caseTypesPerPosition, i)));
    // Keeps the last position with a case, not their number: if only positions 1 and 3 win one,
    // this ends as 3.
    if (!casesPerPosition[i].IsEmpty()) FinishPositionsTheGiveCases = int(i) + 1;
  }
}

bool DVersusLeague::TryGetCaseForRacePosition(int racePosition, eCaseType& caseType, Row<DCase>& specificCase) const {
  const bool isListed = racePosition >= 1 && racePosition <= int(casesPerPosition.size());
  // An unlisted position gets an empty entry, so both outputs are set even when the result is
  // false.
  const CaseData entry = isListed ? casesPerPosition[size_t(racePosition - 1)] : CaseData();
  caseType = entry.Type;
  specificCase = entry.Case;
  return !entry.IsEmpty();
}

Row<DCase> DVersusLeague::GetRewardCase(int index) const {
  eCaseType type;
  Row<DCase> specificCase;
  if (!TryGetCaseForRacePosition(index + 1, type, specificCase)) return nullptr;
  if (specificCase) return specificCase;
  const bool isNextInOrder = type == eCaseType::Mystery;  // the player gets cases for slots in a fixed order
  return DCase::GetCase(isNextInOrder ? Storage::User().CaseData().GetNextSlotCaseType() : type);
}

std::string DVersusLeague::Number() const {
  return UICopy::Setup_Versus_League()->copy() + " " + StringHelpers::TwoDigits(GetIndexOfLeague() + 1);
}
// Compares rows by address, so this must be called on the sheet's own row; a copy would get 0.
int DVersusLeague::GetIndexOfLeague() const {
  for (Row<DVersus> versus : Data_Gameplay::Versus())
    for (size_t i = 0; i < versus->leagues.size(); ++i)
      if (versus->leagues[i] == this) return int(i);
  return 0;
}

// If several leagues share the race, the first in the sheet wins. Null if none has it.
Row<DVersusLeague> DVersusLeague::GetLeagueByTrackID(const std::string& trackID) {
  for (Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    for (Row<DRace> race : league->races)
      if (race->id == trackID) return league;
  return nullptr;
}
