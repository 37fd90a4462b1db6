/*
 * Turns match events into a picture, a localized text and, for some, a sound. The widget can treat
 * them all alike through InGameAnimationEvent, while the derived types only supply their keys,
 * number and timing. SimpleAnnouncement serves fixed texts, CountAnnouncement those with a number.
 */
#pragma once
// Announcements: short texts that appear large over a match for a moment. One widget shows all of them: it subscribes
// to InGameAnimationEvent.

#include "framework/events/PolymorphicEvent.h"
#include "framework/texts/LocalizationModule.h"

namespace QV::Events {

struct InGameAnimationEvent : Corvane::Core::PolymorphicEvent {
  virtual std::string TextureName() const = 0;
  virtual std::string ToLocalizedText(const Corvane::Core::LocalizationModule& localization) const = 0;
  virtual bool isMinor() const { return false; }  // shown smaller, as it matters less
  virtual float holdsFor() const { return 8; }    // seconds that it may wait for its turn; after that it isn't shown
};
// Separate from InGameAnimationEvent, so that an announcement has a sound only if it also derives
// from this.
struct InGameSoundEvent {
  virtual ~InGameSoundEvent() = default;
  virtual std::string showSoundName() const = 0;
};

// An announcement whose text is always the same.
struct SimpleAnnouncement : InGameAnimationEvent {
  // Only the pointers are kept, so the texts must outlive the event; string literals do.
  SimpleAnnouncement(const char* picture, const char* text) : m_Picture(picture), m_Text(text) {}
  std::string TextureName() const override { return std::string("EventAnimations/royal-menu-texture-") + m_Picture; }
  std::string ToLocalizedText(const Corvane::Core::LocalizationModule& localization) const override {
    return localization.Localize(m_Text);
  }

 private:
  const char *m_Picture, *m_Text;
};

struct CrateCommingSoonEvent : SimpleAnnouncement {
  CrateCommingSoonEvent() : SimpleAnnouncement("event-cratecomingsoon", "ID_CRATE_COMMING") {}
};
struct BattleAreaShrinkingSoonEvent : SimpleAnnouncement {
  BattleAreaShrinkingSoonEvent() : SimpleAnnouncement("event-areashrinking", "ID_AREA_SHRINKINK_SOON") {}
  // Shorter than the usual 8 seconds, since "soon" would no longer be true after a long wait.
  float holdsFor() const override { return 3; }
};
struct CoinsInGridSoonEvent : SimpleAnnouncement {
  CoinsInGridSoonEvent() : SimpleAnnouncement("coinwaves", "ID_COINS_IN_GRID_SOON") {}
  float holdsFor() const override { return 2; }
};
// Has two bases, and so can be handled as a picture with text and as a sound.
struct ZombieHordeSoonEvent : SimpleAnnouncement, InGameSoundEvent {
  ZombieHordeSoonEvent() : SimpleAnnouncement("event-zombie", "ID_ZOMBIE_HORDE_SOON") {}
  std::string showSoundName() const override { return "ZombieAmbushSoon"; }
  float holdsFor() const override { return 2; }
};

// An announcement with a number in its text.
struct CountAnnouncement : InGameAnimationEvent {
  CountAnnouncement(const char* picture, const char* text, int count)
      : m_Picture(picture), m_Text(text), m_Count(count) {}
  std::string TextureName() const override {
    // The prefix here already ends in "event-", unlike that of SimpleAnnouncement: "playersleft"
    // gives "EventAnimations/royal-menu-texture-event-playersleft".
    return std::string("EventAnimations/royal-menu-texture-event-") + m_Picture;
  }
  std::string ToLocalizedText(const Corvane::Core::LocalizationModule& localization) const override {
    // The number is passed for every text, even for one that may not show it.
    return localization.LocalizeFormat(m_Text, m_Count);
  }

 protected:
  const char *m_Picture, *m_Text;
  int m_Count;
};

struct LivingPlayersChange : CountAnnouncement {
  explicit LivingPlayersChange(int livingPlayers)
      : CountAnnouncement("playersleft", "ID_PLAYERS_LEFT_X", livingPlayers) {}
  int livingPlayers() const { return m_Count; }
  // With 6 players left it is still shown smaller; from 5 on it gets the full size.
  bool isMinor() const override { return m_Count > 5; }
};
struct LivingTeamsChange : CountAnnouncement {
  explicit LivingTeamsChange(int existingTeams) : CountAnnouncement("playersleft", "ID_TEAMS_LEFT_X", existingTeams) {}
  int existingTeams() const { return m_Count; }
};
struct PlunderEndTimeComing : CountAnnouncement {
  static constexpr int ABOUT_A_MINUTE = 55;  // seconds
  // The text is chosen once, when the event is made: 55 seconds or more are announced as one
  // minute, 54 as a number of seconds.
  explicit PlunderEndTimeComing(int seconds)
      : CountAnnouncement("timeremaining",
                          seconds >= ABOUT_A_MINUTE ? "ID_ONE_MINUTE_REMAINING" : "ID_ONLY_X_SECONDS_LEFT", seconds) {}
};

}  // namespace QV::Events
