/*
 * Fills the panel of a daily challenge with one of four layouts: locked for new players, prize to
 * claim, too little garage power, or the running challenge. ShowEvent mainly switches parts on, so
 * it relies on ResetUI having hidden those of the previous layout. A running challenge may also
 * have an offer, which a routine presents after a short wait, either as a popup or as a button.
 * Whether the popup may open by itself depends on a flag in the events tab and on the offer's own
 * acknowledgement, so both outlast a single showing of the panel.
 */
#include "ui/events/ChallengeEventPanel.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/gameplay/ChallengeTiers.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/meta/events/ChallengeOfferData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/events/CarRestrictionsCalendarPopup.h"
#include "ui/events/ChallengeOffer.h"
#include "ui/events/HomeLiveEventsModule.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/events/LiveEventLeaderboard.h"
#include "ui/events/LiveEventProgressBar.h"
#include "ui/home/HomeScreen.h"

using namespace engine;

REGISTER(ChallengeEventPanel);

void ChallengeEventPanel::Declare(Declaration& d) {
  EventPanel::Declare(d);
  FIELD(leaderboard);
  FIELD(caseImage);
  FIELD(claimCharacterOverlayImage);
  FIELD(claimButton);
  FIELD(upgradeButton);
  FIELD(leaderboardButton);
  FIELD(carRestrictionsCalendarButton);
  FIELD(claimRewardContainer);
  FIELD(progressBarContainer);
  FIELD(upgradeContainer);
  FIELD(claimFilter);
  FIELD(phoneNotchClaimFilter);
  FIELD(tierLabel);
  FIELD(youPlacedOnTheLeaderboardLabel);
  FIELD(descriptionLabel);
  FIELD(challengeOfferButton);
}

void ChallengeEventPanel::AtCreation() {
  EventPanel::AtCreation();
  claimButton->onClick.Add<&ChallengeEventPanel::OnClaimButtonClicked>(this);
  upgradeButton->onClick.Add<&ChallengeEventPanel::OnUpgradeButtonClicked>(this);
  leaderboardButton->onClick.Add<&ChallengeEventPanel::OnLeaderboardButtonPressed>(this);
  carRestrictionsCalendarButton->onClick.Add<&ChallengeEventPanel::OnCalendarButtonPressed>(this);
}

void ChallengeEventPanel::AtDestruction() {
  // These two textures are loaded by this class itself, so it also has to release them.
  for (auto& image : {caseImage, claimCharacterOverlayImage}) Assets::UnloadResourcesTexture(image);
  EventPanel::AtDestruction();
}

void ChallengeEventPanel::ResetUI() {
  EventPanel::ResetUI();
  descriptionLabel->object->SetActive(false);
  for (auto& part : {claimRewardContainer, claimFilter, phoneNotchClaimFilter, progressBarContainer, upgradeContainer})
    part->SetActive(false);
  // A routine still in its wait would otherwise call Setup on the button later and bring it back
  // on a panel that has been reset.
  if (offerRoutine) offerRoutine->Stop();
  challengeOfferButton->object->SetActive(false);
  leaderboard->object->SetActive(false);
}

// The first matching case wins, so the order matters: a player with a prize to claim gets the
// claim layout even if the garage power is too low for the challenge. Only a player who passes all
// three checks sees the progress bar and the offer.
void ChallengeEventPanel::ShowEvent() {
  const Shared<ChallengeInfo> challenge = Challenge();
  const Row<DCopy> tier = Data_Gameplay::ChallengeTiers().Item(challenge->TierID()).Get();
  // An unknown tier clears the label, so that the tier of the previously shown challenge doesn't
  // remain.
  tierLabel->SetText(tier ? tier->copy() : "");
  ShowPictures(*challenge);

  if (challenge->IsLockedForNewPlayer()) return InitForFTUE();
  if (challenge->HasPrize()) return SetupClaimUI(challenge);
  if (challenge->IsRestrictedByGaragePower()) return ShowRequiredGaragePower(challenge->DChallenge()->userLevelRequired);
  progressBarContainer->SetActive(true);
  progressBar->SetupEventBar(challenge, LiveEventProgressBar::Style::Simple);
  leaderboard->InitChallengeLeaderboard(challenge);
  ShowChallengeOfferIfAvailable();
}

// With the characterId "Kai", the background still comes from the challenge's ID, but the car
// picture is "Kai_Challenge". Without a character, both use the challenge's ID.
void ChallengeEventPanel::ShowPictures(const ChallengeInfo& challenge) {
  const DChallenge& definition = *challenge.DChallenge();
  const std::string& character = definition.characterId;
  SetBackground(challenge.ID());
  SetCarOverlay(character.empty() ? challenge.ID() : character + "_Challenge");  // challenges of a character share a picture
  SetCharacterOverlay(character);

  // A sponsor's character presents the prize, otherwise Wrenna.
  const bool hasSponsorCharacter = !definition.sponsorURL.empty() && !character.empty();
  const std::string& presenter = hasSponsorCharacter ? character : Data_UI::Character().Char_Wrenna()->id;
  Assets::UnloadResourcesTexture(claimCharacterOverlayImage);  // LoadCharacterToRawImage doesn't release the previous picture
  DStoryCharacter::LoadCharacterToRawImage(claimCharacterOverlayImage, presenter, DStoryCharacter::eMood::Glad);
  // A sponsor's link needs a character too: with a sponsorURL but no characterId, Wrenna presents
  // the prize and no link is set up.
  if (hasSponsorCharacter) SetupSponsorSocialLink(definition.sponsorURL, definition.socialCopy);
}

// ---- while the player can't enter

void ChallengeEventPanel::InitForFTUE() {
  // New players get this fixed requirement, not the userLevelRequired of the challenge.
  ShowRequiredGaragePower(LiveEventInfo::garagePowerForNewPlayers);
  descriptionLabel->object->SetActive(true);
}

void ChallengeEventPanel::ShowRequiredGaragePower(int garagePower) {
  ShowGaragePowerRestriction(garagePower);
  upgradeContainer->SetActive(true);
}

// ---- the prize

void ChallengeEventPanel::SetupClaimUI(const Shared<ChallengeInfo>& challenge) {
  for (auto& part : {claimRewardContainer, claimFilter, phoneNotchClaimFilter}) part->SetActive(true);
  leaderboard->InitChallengeLeaderboard(challenge);

  const Row<DPrize> prize = challenge->GetPrize();
  const Row<DCase> prizeCase = prize ? prize->Case() : nullptr;
  // The leaderboard and the claim parts are already set up at this point; only the picture and the
  // sentence depend on a case.
  if (!prizeCase) return;
  // ShowEvent can run again for another prize, so the picture of the earlier one is released
  // before it is replaced.
  Assets::UnloadResourcesTexture(caseImage);
  caseImage->SetTexture(prizeCase->GetTexture());
  youPlacedOnTheLeaderboardLabel->SetText(UICopy::Setup_DailyChallenge_You_Placed()->Vars(prizeCase->GetCopyText()));
}

// ---- the challenge's offer

void ChallengeEventPanel::ShowChallengeOfferIfAvailable() {
  const auto offer = Challenge()->Offer();
  if (!offer || offer->IsExpired()) return;
  // Both conditions are needed. After a race with a new offer the popup opens; after the next race
  // with the same offer, which is acknowledged by then, the button appears instead.
  const bool opensAutomatically = EventsTab()->DisplayOfferAfterRace && !offer->IsOfferPopupAknowledged();
  offerRoutine = StartRoutine(opensAutomatically ? OpenOffer() : ShowOfferOnChallengePanel());
}

Routine ChallengeEventPanel::ShowOfferOnChallengePanel() {
  co_await Seconds(1);  // the button appears after the rest of the panel
  // Setup looks up the offer again after the wait, and keeps the button hidden if there is none
  // any more.
  challengeOfferButton->Setup(Challenge());
}

Routine ChallengeEventPanel::OpenOffer() {
  const Ref<HomeLiveEventsModule> tab = EventsTab();
  // Cleared before the first wait, so the flag is used up even if the routine is stopped or gives
  // up below.
  tab->DisplayOfferAfterRace = false;
  co_await RealSeconds(1.3f);                                     // lets the player see the panel first
  while (UIPopupManager::IsAnyPopupOpen()) co_await NextFrame();  // e.g. while the player chooses a car for the next race

  const Shared<ChallengeOfferData> offer = Challenge()->Offer();  // may have expired meanwhile
  // The waits can last as long as another popup stays open, so everything is checked again: the
  // player may have moved to another panel, or the offer may have run out.
  if (tab->ActivePanel().Get() != this || !offer || offer->IsExpired()) co_return;
  const auto popup = UI::Popups::ChallengeOfferPopup::ShowChallengeOffer(
      Challenge(), To<&ChallengeEventPanel::OnChallengeOfferPopupClosed>(this), {.requiresConfirmation = true});
  // Acknowledged only once the popup exists. If it couldn't be created, the button takes its
  // place, provided that Setup finds an available offer.
  if (popup) offer->AcknowledgeOfferPopup();
  else challengeOfferButton->Setup(Challenge());
}

void ChallengeEventPanel::OnChallengeOfferPopupClosed(Ref<UIPopupBase> popup) {
  // The popup can outlive the panel or close while the panel is hidden. IsDestroyed comes first,
  // since object may only be used on a living panel.
  if (IsDestroyed() || !object->IsActive()) return;
  const bool hasPurchased = popup.As<UI::Popups::ChallengeOfferPopup>()->HasPurchased();
  // After a purchase the button stays hidden; after a refusal it gives the player another way to
  // the offer.
  if (!hasPurchased) offerRoutine = StartRoutine(ShowOfferOnChallengePanel());
}

// ---- buttons

void ChallengeEventPanel::OnLeaderboardButtonPressed() {
  const Shared<ChallengeInfo> challenge = Challenge();
  // Challenge() casts the event of the panel, so it is null without an event or with one of
  // another type.
  if (!challenge) return LogError("ChallengeEventPanel::OnLeaderboardButtonPressed challengeData is null");
  UI::Popups::LeaderboardPopup::ShowLeaderboardPopup(/*closed=*/{}, challenge->GameMode(), challenge, challenge->RoundNumber());
}
void ChallengeEventPanel::OnCalendarButtonPressed() {
  UI::Popups::CarRestrictionsCalendarPopup::ShowCarRestrictionCalendar(Challenge());
}
void ChallengeEventPanel::OnUpgradeButtonClicked() {
  object->Get<HomeScreen>(Scope::Ancestors, Inactive::Include)->SelectTab(MainNavModules::Garage);
}
void ChallengeEventPanel::OnClaimButtonClicked() { EventsTab()->ClaimPrize(Challenge()); }
