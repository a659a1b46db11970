#include "game/data/versus/DVersusLeague.h"
#include "core/extensions/EnumHelpers.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/profile/Storage.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "toolkit/widgets/StringHelpers.h"

static eCaseType ParseCaseType(const std::string& name) {
  const eCaseType type = EnumHelpers::ToEnum(name, eCaseType::MAX);
  if (type != eCaseType::MAX) return type;
  engine::LogError("[DVersusLeague] Unable to parse case type: " + name);
  return eCaseType::None;
}

// Finds out what each position in a race wins: the case in caseIdsPerPosition, or, if its id is "none" or empty, a case of the type
// in caseTypesPerPosition.
void DVersusLeague::ParseCaseData() {
  casesPerPosition.assign(std::max(caseIdsPerPosition.size(), caseTypesPerPosition.size()), {});
  FinishPositionsTheGiveCases = 0;
  for (size_t i = 0; i < casesPerPosition.size(); ++i) {
    CaseData& entry = casesPerPosition[i];
    const std::string id = i < caseIdsPerPosition.size() ? caseIdsPerPosition[i] : "";
    const std::string type = i < caseTypesPerPosition.size() ? caseTypesPerPosition[i] : "";
    if (!id.empty() && !engine::EqualIgnoringCase(id, "none")) entry.Case = DCase::GetCase(id);
    if (entry.Case) entry.Type = entry.Case->caseType;
    else if (!type.empty()) entry.Type = ParseCaseType(type);
    if (entry.Case || entry.Type != eCaseType::None) FinishPositionsTheGiveCases = int(i) + 1;
  }
}

bool DVersusLeague::TryGetCaseForRacePosition(int racePosition, eCaseType& caseType, Row<DCase>& specificCase) const {
  const size_t index = size_t(racePosition) - 1;
  const CaseData entry = index < casesPerPosition.size() ? casesPerPosition[index] : CaseData();
  caseType = entry.Type;
  specificCase = entry.Case;
  return specificCase || caseType != eCaseType::None;
}

Row<DCase> DVersusLeague::GetRewardCase(int index) const {
  if (size_t(index) >= casesPerPosition.size()) return nullptr;
  const CaseData& entry = casesPerPosition[index];
  if (entry.Case) return entry.Case;
  if (entry.Type == eCaseType::None) return nullptr;
  const bool isNextInOrder = entry.Type == eCaseType::Mystery;  // the player gets cases for slots in a fixed order
  return DCase::GetCase(isNextInOrder ? Storage::User().CaseData().GetNextSlotCaseType() : entry.Type);
}

std::string DVersusLeague::Number() const {
  return UICopy::Setup_Versus_League()->copy() + " " + StringHelpers::TwoDigits(GetIndexOfLeague() + 1);
}
int DVersusLeague::GetIndexOfLeague() const {
  for (Row<DVersus> versus : Data_Gameplay::Versus())
    for (size_t i = 0; i < versus->leagues.size(); ++i)
      if (versus->leagues[i] == this) return int(i);
  return 0;
}

Row<DVersusLeague> DVersusLeague::GetLeagueByTrackID(const std::string& trackID) {
  for (Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    for (Row<DRace> race : league->races)
      if (race->id == trackID) return league;
  return nullptr;
}
