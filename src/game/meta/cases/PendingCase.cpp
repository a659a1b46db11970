/*
 * Finds the data rows for a pending case and fills in its contents. The constructor looks up case
 * and league once, and notes the origin in the case's row. Later, the contents come either from
 * GenerateCaseRewards, which passes the league's bonus on to the draw, or from SetContents, which
 * converts the server's items. Both store a new RewardData, so the last call counts.
 */
#include "game/meta/cases/PendingCase.h"
#include "engine/core/Value.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"
#include "game/meta/cases/CaseRewardGenerator.h"

// Returns the first case of the type if the id is empty or unknown.
static Row<DCase> FindCase(const std::string& id, eCaseType type) {
  const Row<DCase> caseByID = id.empty() ? nullptr : DCase::GetCase(id);
  return caseByID ? caseByID : DCase::GetCase(type);
}

static Row<DVersusLeague> FindLeague(const std::string& id) {
  return id.empty() ? nullptr : Data_Gameplay::VersusLeagues().Item(id);
}

// Returns NotSet if players get cases of this type in several ways.
static CaseOrigin OriginOf(eCaseType type) {
  switch (type) {
    case eCaseType::MissionsStar: return CaseOrigin::MissionStars;
    case eCaseType::LevelUp: return CaseOrigin::LevelUp;
    case eCaseType::Challenge: return CaseOrigin::Challenge;
    case eCaseType::UpdateApp: return CaseOrigin::Update;
    case eCaseType::ReturningUser: return CaseOrigin::ReturningUser;
    case eCaseType::StoreCase: return CaseOrigin::Shop;
    default: return CaseOrigin::NotSet;
  }
}

PendingCase::PendingCase(std::string pendingID, PendingCategory category, const std::string& leagueID, const std::string& caseID,
    eCaseType caseType, CaseOrigin origin)
    : PendingID(std::move(pendingID)),
      Category(category),
      specificCaseID(caseID),
      caseLeague(leagueID),
      caseType(caseType),
      Case(FindCase(caseID, caseType)),
      CaseLeague(FindLeague(leagueID)) {
  if (!Case) return;
  // The caller's origin comes first, then the league, then the type: a LevelUp case with a league
  // counts as Versus.
  if (origin == CaseOrigin::NotSet) origin = CaseLeague ? CaseOrigin::Versus : OriginOf(caseType);
  // NotSet isn't stored, so the shared row keeps the origin that it had.
  if (origin != CaseOrigin::NotSet) Case->caseOrigin = origin;
}

Row<DVersusBonus> PendingCase::CaseLeagueBonus() const { return CaseLeague ? CaseLeague->bonus : nullptr; }

// Needs a Case that isn't null, since the draw reads its fields. HasGenerated stays false.
void PendingCase::GenerateCaseRewards() { GeneratedRewardData = CaseRewardGenerator::GenerateCaseRewards(Case, CaseLeagueBonus()); }

void PendingCase::SetContents(const engine::Value& items) {
  HasGenerated = true;
  GeneratedRewardData = engine::MakeShared<RewardData>();
  GeneratedRewardData->AddRewards(RewardData::ParseServerReturnedRewards(items));
}
