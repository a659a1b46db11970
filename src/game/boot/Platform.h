#pragma once
#include "engine/core/EnumNames.h"

ENUM(PlatformType, Android, iOS, TvOS)

// Not used by the game yet. The platform whose rules for stores, adverts and accounts apply: the game was designed for phones, and
// behaves on other computers as on Android.
struct Platform {
  static constexpr PlatformType type() { return PlatformType::Android; }
  static constexpr bool isAndroid() { return true; }
  static constexpr bool isIOS() { return false; }
  static constexpr bool isTvOS() { return false; }
  static constexpr bool isAmazon() { return false; }
  static constexpr bool isChromecast() { return false; }
  // Kinds of builds that only other platforms distinguish
  static constexpr bool isEditor() { return false; }
  static constexpr bool isDevelopment() { return false; }
  static constexpr bool isRelease() { return false; }
  static constexpr bool isStandalone() { return false; }
  // True on this platform, which counts as Android.
  static constexpr bool SupportsAds() { return (isAndroid() && !isAmazon()) || (isIOS() && !isTvOS()); }
};
