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
  void Spawn(const CommunityContributor& contributor, float age);  // appears at the top; age: s since the contribution
  void MoveDown();                                                 // by one row; hides the row once it is below the list
  void Declare(engine::Declaration& d) override;

 private:
  // ---- units; y points up, and is 0 at the top of the list
  static constexpr float topY = -4;
  static constexpr float rowHeight = 65;
  static constexpr float bottomY = -150;  // rows below it are hidden

  double contributionTime = 0;  // s, by Clock::time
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
  engine::Shared<CommunityEventInfo> community;  // null until an event with a valid target is shown
  double shownTotal = 0;  // all players' total up to the last contribution that was shown; may be behind the server's total
  engine::Ref<engine::TextLabel> communityDescriptionLabel;

  // ---- the cloth
  float FullClothWidth() const;    // width of the cloth while it covers the whole car, in units
  void ShowCloth(float duration);  // moves the cloth to match shownTotal; duration: s
  void OnOrientationChanged(bool isPortrait);

  engine::Ref<engine::RectTransform> clothScroller;  // contains the cloth and cuts it off at the right
  engine::Ref<engine::RawImage> clothOverlayImage;
  engine::Ref<engine::RectTransform> scoreBanner;  // a line along the edge of the cloth
  engine::Ref<engine::ParticleSystem> emberBurst;  // plays at the edge of the cloth with each contribution

  // ---- the latest contributions
  // Shows them one after another, then requests new contributions from the server, which restart this routine.
  engine::Routine RotateContributors();
  void SpawnContributor(const CommunityContributor& contributor, float age);
  void PoolEntries();  // creates the rows, unless they exist already, and hides them

  static constexpr size_t rowCount = 8;
  std::vector<engine::Ref<CommunityLeaderboardEntry>> rows;
  engine::Ref<CommunityLeaderboardEntry> entryToClone;
  engine::Ref<engine::TextLabel> noContributorsLabel;

  // ---- the total
  void AddContribution(float contribution);
  void FlyToTotal(float contribution);
  void WriteTotal(double total);
  engine::Routine CountUp(double count);

  engine::Ref<engine::TextLabel> currentScoreLabel;
  engine::Ref<engine::TextLabel> justAddedScoreLabel;

  // ---- requests to the server
  void RefreshCommunityData();
  void OnCommunityRefreshed(Row<DServerCall> item, int error);
  void RefreshEventsModule();  // reloads all events, since this one has ended or reached its goal

  double lastRefresh = 0;  // s, by Clock::time
};
