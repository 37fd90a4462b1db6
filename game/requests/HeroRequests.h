/*
 * Builds two kinds of messages about heroes, gear and looks. Those derived from
 * DataChangeServerAction have a reply type; those derived from ServerCommand name none. Both fill
 * postData in the constructor, from plain values that the caller has already chosen, and look
 * nothing up themselves. The keys belong to the single request: a hero goes as `heroId`, but as
 * `hero` in ConvertBoosterCommand.
 */
#pragma once
// Requests with which the player's heroes, gear and looks change. The service that sends one changes at once what the
// player sees; the server follows.

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace QV::Server {

class PickHeroServerAction : public DataChangeServerAction<HeroesDataResult> {
 public:
  // Only the hero's id is sent. pickedHero and recordOrder stay in the action, where its sender
  // can read them later.
  PickHeroServerAction(const std::string& heroId, int order)
      : DataChangeServerAction("pickHero"), pickedHero(heroId), recordOrder(order) {
    postData.set("heroId", heroId);
  }
  std::string pickedHero;
  int recordOrder;  // the hero's place among those on offer
};

// The rewards need a list here because the base is DatabaseResultObject, not RewardResponseObject
// as in MergeAllResult.
struct ClaimMasteryPathData : DatabaseResultObject {
  JsonPart progress;
  std::vector<RewardDataRaw> addedRewards;
  REPLY(DatabaseResultObject, progress, addedRewards)
};
struct ClaimMasteryPathAcrion : DataChangeServerAction<ClaimMasteryPathData> {
  ClaimMasteryPathAcrion(const std::string& heroId, int level, int nodeIndex)
      : DataChangeServerAction("claimMasteryPath") {
    postData.set("heroId", heroId).set("level", level).set("nodeIndex", nodeIndex);
  }
};

struct BuySkinAction : DataChangeServerAction<DatabaseResultObject> {
  // The cost is a bare number without its currency; compare UnlockHeroPathCommand, which sends a
  // whole Cost.
  BuySkinAction(const std::string& heroId, int skin, int cost) : DataChangeServerAction("buySkin") {
    postData.set("heroId", heroId).set("skin", skin).set("cost", cost);
  }
};

struct MergeAttachmentsAction : DataChangeServerAction<DatabaseResultObject> {
  struct Piece {
    std::string id;
    int quality;
  };
  // The first piece has the plain keys `attachmentId` and `quality`, the others have keys with
  // `second` and `third`. Pieces a, b and c of quality 2 give attachmentId a, quality 2, secondId
  // b, secondQuality 2, thirdId c, thirdQuality 2.
  MergeAttachmentsAction(const Piece& first, const Piece& second, const Piece& third)
      : DataChangeServerAction("mergeAttachments") {
    postData.set("attachmentId", first.id).set("quality", first.quality);
    postData.set("secondId", second.id)
        .set("secondQuality", second.quality)
        .set("thirdId", third.id)
        .set("thirdQuality", third.quality);
  }
};
struct MergeAllResult : RewardResponseObject {
  JsonPart attachments;
  REPLY(RewardResponseObject, attachments)
};
// The request names no pieces, so the sender learns from the reply which attachments there are
// afterwards.
struct MergeAllAction : DataChangeServerAction<MergeAllResult> {
  MergeAllAction() : DataChangeServerAction("mergeAllAttachments") {}
};
struct UpgradeAttachmentSlotAction : DataChangeServerAction<DatabaseResultObject> {
  // Sends the level to reach, not a number of steps. `ftue` is there, as 1, only in the tutorial;
  // otherwise the key is missing rather than 0.
  UpgradeAttachmentSlotAction(int slot, int targetLevel, bool isTutorial) : DataChangeServerAction("upgradeslot") {
    postData.set("slot", slot).set("lvl", targetLevel).setIf(isTutorial, "ftue", 1);
  }
};

// Buys a trail or a pod with one request. The two factories fix the text of `type`, so that
// callers needn't know it, and pass the price in shards as `cost`; the currency itself isn't sent.
struct BuyCustomicationAction : DataChangeServerAction<DatabaseResultObject> {
  static auto BuyTrail(const std::string& id, int shards) {
    return std::make_shared<BuyCustomicationAction>(id, "trail", shards);
  }
  static auto BuyPod(const std::string& id, int shards) {
    return std::make_shared<BuyCustomicationAction>(id, "pod", shards);
  }
  // Public because std::make_shared in the factories has to call it.
  BuyCustomicationAction(const std::string& id, const char* type, int cost) : DataChangeServerAction("buyCosmetic") {
    postData.set("cid", id).set("type", type).set("cost", cost);
  }
};

// ---- Commands

struct ChangeHeroCommand : ServerCommand {
  explicit ChangeHeroCommand(const std::string& heroId) : ServerCommand("changehero") {
    postData.set("heroId", heroId);
  }
};
struct ChangeHeroSkinCommand : ServerCommand {
  ChangeHeroSkinCommand(const std::string& heroId, int skin) : ServerCommand("changeheroskin") {
    postData.set("heroId", heroId).set("skin", skin);
  }
};
struct LevelUpHeroCommand : ServerCommand {
  LevelUpHeroCommand(const std::string& heroId, int targetLevel) : ServerCommand("leveluphero") {
    postData.set("heroId", heroId).set("targetLevel", targetLevel);
  }
};
// A node is found by level, row and node together. The price goes as the JSON text of the Cost,
// with its currency, and `frenzyId` is left out when it is empty.
struct UnlockHeroPathCommand : ServerCommand {
  UnlockHeroPathCommand(const std::string& heroId, int level, int row, int node, const Cost& cost,
                        const std::string& frenzyId = "")
      : ServerCommand("claimheropath") {
    postData.set("heroId", heroId).set("level", level).set("row", row).set("node", node).set("cost", cost.json());
    postData.setIf(!frenzyId.empty(), "frenzyId", frenzyId);
  }
};
// What has been seen is told by the command's own id; the data hold just the hero. The private
// constructor limits the ids to those of the two factories.
struct SetSeenCommand : ServerCommand {
  static SetSeenCommand CreateMasteryPathSeen(const std::string& heroId) { return {"masteryLevelSeen", heroId}; }
  static SetSeenCommand CreatLevelUpgradeSeen(const std::string& heroId) { return {"heroUpgradeSeen", heroId}; }

 private:
  // Must not become explicit: the factories return a braced list, which an explicit constructor
  // would reject.
  SetSeenCommand(const char* id, const std::string& heroId) : ServerCommand(id) { postData.set("heroId", heroId); }
};
struct SelectWeaponCommand : ServerCommand {
  SelectWeaponCommand(const std::string& heroId, const std::string& weaponId) : ServerCommand("selectweapon") {
    postData.set("heroId", heroId).set("weaponId", weaponId);
  }
};
struct EquipBoosterCommand : ServerCommand {
  EquipBoosterCommand(const std::string& booster, const std::string& heroId, int slot) : ServerCommand("equipbooster") {
    postData.set("booster", booster).set("heroId", heroId).set("slot", slot);
  }
};
struct ConvertBoosterCommand : ServerCommand {
  ConvertBoosterCommand(const std::string& hero, int targetTier, const std::string& booster, int cost)
      : ServerCommand("convertbooster") {
    postData.set("hero", hero).set("targetTier", targetTier).set("booster", booster).set("cost", cost);
  }
};
struct EquipAttachmentCommand : ServerCommand {
  EquipAttachmentCommand(const std::string& heroId, const std::string& attachmentId, int quality, bool all)
      : ServerCommand("equipattachment") {
    // `all` is sent in both cases, as 0 or 1, unlike flags that go through setIf.
    postData.set("heroId", heroId).set("attachmentId", attachmentId).set("quality", quality).set("all", int(all));
  }
};
// Selects a trail or a drop pod for a hero. Both the command's id and the key of the item depend
// on the kind, so each factory sets them as a pair.
struct SelectCustomizationCommand : ServerCommand {
  static SelectCustomizationCommand CreateTrailSelect(const std::string& trailId, const std::string& heroId) {
    return {"selectTrail", heroId, "trailId", trailId};
  }
  static SelectCustomizationCommand CreateDropPodSelect(const std::string& podId, const std::string& heroId) {
    return {"selectDroppod", heroId, "podId", podId};
  }

 private:
  // `kind` is the key under which the item is sent. The hero comes before the item here but after
  // it in the factories; as both are strings, the compiler wouldn't notice if they were swapped.
  SelectCustomizationCommand(const char* id, const std::string& heroId, const char* kind, const std::string& item)
      : ServerCommand(id) {
    postData.set("heroId", heroId).set(kind, item);
  }
};
struct ChangePlayerFlagCommand : ServerCommand {
  explicit ChangePlayerFlagCommand(int flag) : ServerCommand("selectflag") { postData.set("flg", flag); }
};
struct ChangePlayerIcoCommand : ServerCommand {
  explicit ChangePlayerIcoCommand(int ico) : ServerCommand("selectplayerico") { postData.set("ico", ico); }
};
struct ChangePlayerTitleCommand : ServerCommand {
  explicit ChangePlayerTitleCommand(int title) : ServerCommand("changeplayertitle") { postData.set("title", title); }
};
// The cost is sent with the name even when it is 0, as PLAYER_NAME_PRICE is.
struct ChangePlayerNameCommand : ServerCommand {
  ChangePlayerNameCommand(int cost, const std::string& newName) : ServerCommand("changeplayername") {
    postData.set("cost", cost).set("newName", newName);
  }
};

}  // namespace QV::Server
