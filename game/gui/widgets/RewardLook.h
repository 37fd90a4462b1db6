#pragma once
#include "game/gui/models/HeroImage.h"
#include "game/requests/Rewards.h"

namespace QV::Meta {
class LegendsManager;
}

namespace QV::Gui {

// How a reward is shown, in tiles and when it is revealed: a thing's mesh, else a picture, else words; and what
// stands around it.
struct RewardLook {
  std::string title;   // what kind of thing it is
  std::string name;    // which one
  std::string kind;    // its rarity or quality, in words; empty: it has neither
  std::string effect;  // what a booster does, as neither name nor picture tell it
  engine::Color color;
  int rarity = 0;
  int importance = 0;  // of several rewards, those with more come first

  std::string ground;              // what it lies on: Card, Blueprint, Gear, Icon or nothing (reward.template)
  bool isFramed = false;           // true for player icons with a special border (PlayerIconPreset)
  std::string mesh, sprite, word;  // of these the first that isn't empty
  engine::Color tint{1, 1, 1, 1};  // of the sprite or word
  bool isPair = false;             // the mesh is shown twice
  std::string sign;                // a small sprite in front of the picture
  bool isOwned = false;            // the player has it
  bool isUnknown = false;          // it stands for any one of its kind: only an outline is seen
  std::optional<HeroLook> hero;    // the hero whom it brings: he is shown as a figure where there is room

  int amount = 0;        // 0: a single thing, or all of it was converted
  bool isMoney = false;  // its amount stands without "×"
  std::string range;     // shown in place of the amount: "10–20" if it isn't known yet, or words such as "+50 XP"
  struct Converted {
    std::string currency;
    int amount;
  };
  std::optional<Converted> converted;  // the player had it, or enough of it, and was given this instead
  bool isDuplicate() const { return converted && amount == 0; }  // all of the reward was converted, not just a part

  // nullopt for rewards that can't be shown as a thing, such as points of the season pass.
  static std::optional<RewardLook> of(const Server::RewardDataRaw& reward, const Meta::LegendsManager& heroes);

  std::string amountText() const;  // "140", "×12", "+40 <icon=Shards>", "×3 +28 <icon=Bucks>"; empty for a single thing
};

}  // namespace QV::Gui
