/*
 * Checks which settings the analytics receive and which values their dimensions report. The
 * consent test writes an age and an agreement into the storage, lets DTracking apply them and
 * reads the settings that arrived; the other tests ask the utilities for dimension values
 * directly.
 */
#include "game/profile/UserData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/AnalyticsUtilities.h"
#include "game/services/DTracking.h"
#include "game/services/external/AnalyticsServices.h"
#include "tests/World.h"

using namespace engine;

// Replaces the real analytics: keeps the settings that it receives, and sends nothing.
struct RecordingAnalytics : WebAnalytics {
  // Holds only the latest settings, so a check must directly follow the ApplyConsent that it is
  // about.
  Settings settings;
  void Configure(const Settings& given) override { settings = given; }
  void Send(const TrackingRecord&) override {}
};

TEST(Analytics, TrackOnlyAdultsWhoConsent) {
  const auto analytics = std::make_shared<RecordingAnalytics>();
  WebAnalytics::SetInstance(analytics);
  Storage::Set("account_userID", int64_t(7));
  // The age just below the limit and the limit itself, each with and without agreement: only the
  // last of the four combinations may be tracked.
  for (const int age : {UserData::ConsentingAge - 1, UserData::ConsentingAge}) {
    for (const bool hasAgreed : {false, true}) {
      Storage::Set("account_age", age);
      Storage::Set("consentedToTerms", hasAgreed);
      DTracking::ApplyConsent();
      const bool isTracked = hasAgreed && age == UserData::ConsentingAge;
      SCOPED_TRACE("age " + std::to_string(age) + (hasAgreed ? ", with" : ", without") + " consent");
      EXPECT_EQ(analytics->settings.isDryRun, !isTracked);  // a dry run sends nothing
      EXPECT_EQ(analytics->settings.userID, isTracked ? "7" : "");
    }
  }
}

TEST(Analytics, DaysWithoutTheGameDoNotCount) {
  // A whole number of days since 1970, so start is midnight UTC and a minute later it is still the
  // same day.
  constexpr int64_t day = 24 * 60 * 60, start = 20'000 * day;
  // The calls build on each other: the last one comes eight days after the third, but raises the
  // count only from 2 to 3.
  const struct {
    int64_t time;
    const char* daysPlayed;
  } calls[] = {{start, "1"}, {start + 60, "1"}, {start + day, "2"}, {start + 9 * day, "3"}};
  for (auto& [time, daysPlayed] : calls) {
    Analytics::Utilities::UpdateTime(time);
    EXPECT_EQ(Analytics::Utilities::GetDimensionValue(Analytics::DimensionIndexes::DAY), daysPlayed);
  }
}

// The game's server identifies players by their device's id alone, so it must remain secret.
TEST(Analytics, NeverReportTheDeviceID) {
  const std::string device(32, 'a');
  Storage::Set("deviceID", device);
  // Searching for the id, rather than comparing, also finds it inside a longer value.
  for (auto& [name, dimension] : EnumNames<Analytics::DimensionIndexes>::All())
    EXPECT_EQ(Analytics::Utilities::GetDimensionValue(Analytics::DimensionIndexes(dimension)).find(device), std::string::npos)
        << name;
}
