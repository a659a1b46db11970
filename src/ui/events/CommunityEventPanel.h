#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "game/meta/events/CommunityEventInfo.h"
#include "game/profile/server/DServerCall.h"
#include "ui/events/EventPanel.h"

namespace engine {
class ParticleSystem;
}

// The row of a player who has just contributed to the community goal. New rows push older ones down, out of the list.
class CommunityLeaderboardEntry : public engine::RectPart {
 public:
  void Spawn(const CommunityContributor& contributor, float age);  // appears at the top; age: of the contribution, in s
  void MoveDown();
  void Declare(engine::Declaration& d) override;

 private:
  // In units; y points up, and is 0 at the top of the list.
  static constexpr float topY = -4;
  static constexpr float rowHeight = 65;
  static constexpr float bottomY = -150;  // lower rows are hidden
  double contributionTime = 0;            // s
  engine::Ref<engine::TextLabel> timeLabel;
  engine::Ref<engine::TextLabel> nameAndCountryLabel;
  engine::Ref<engine::TextLabel> contributionLabel;
  engine::Ref<engine::Image> flagImage;
};

// The panel of a community event, a goal that all players share: each contribution pulls the cloth a bit further off the car.
class CommunityEventPanel : public EventPanel {
 public:
  void AtDestruction() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void ShowEvent() override;

 private:
  static constexpr size_t rowCount = 8;
  void PoolEntries();              // creates the rows, unless they exist already, and hides them
  void ShowCloth(float duration);  // moves the cloth to match shownTotal; duration: s
  void AddContribution(float contribution);
  engine::Routine CountUp(double count);  // counts the label up from this total to shownTotal
  // Shows the latest contributions one after another, then requests new contributions from the server, which restart this routine.
  engine::Routine RotateContributors();
  void SpawnContributor(const CommunityContributor& contributor, float age);
  void RefreshCommunityData();
  void OnCommunityRefreshed(Row<DServerCall> item, int error);
  void RefreshEventsModule();  // reloads all events, since this one has ended or reached its goal
  void OnOrientationChanged(bool isPortrait);

  engine::Shared<CommunityEventInfo> community;
  double lastRefresh = 0;  // s
  double shownTotal = 0;   // all players' total up to the last contribution that was shown; may be behind the server's total
  std::vector<engine::Ref<CommunityLeaderboardEntry>> rows;
  engine::Ref<engine::TextLabel> communityDescriptionLabel;
  engine::Ref<engine::TextLabel> noContributorsLabel;
  engine::Ref<engine::TextLabel> currentScoreLabel;
  engine::Ref<engine::TextLabel> justAddedScoreLabel;
  engine::Ref<CommunityLeaderboardEntry> entryToClone;
  engine::Ref<engine::RectTransform> clothScroller;
  engine::Ref<engine::RectTransform> scoreBanner;
  engine::Ref<engine::RawImage> clothOverlayImage;
  engine::Ref<engine::ParticleSystem> emberBurst;  // plays with each contribution
};
