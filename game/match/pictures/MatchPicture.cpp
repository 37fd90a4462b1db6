#include "game/match/pictures/MatchPicture.h"

#include "game/match/pictures/MapPicture.h"
#include "lockstep/session/SessionConfig.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/model/WorldComponents.h"

namespace {
using Point = Picture::Point;

// Colours that are far apart, one for each player or team.
Colour colourOf(int number) {
  static constexpr unsigned COLOURS[] = {0x4fc3f7, 0xff7043, 0x9ccc65, 0xba68c8, 0xffd54f,
                                         0x4db6ac, 0xf06292, 0x7986cb, 0xa1887f, 0xdce775};
  return Colour::hex(COLOURS[size_t(number) % std::size(COLOURS)]);
}

class Drawing {
 public:
  Drawing(Frame& f, double scale) : f(f), picture(mapPicture(mapData(f), scale, 460)) {}

  Picture draw(const Footprints& footprints) {
    zone();
    for (size_t slot = 0; slot < MAX_PLAYERS; slot++) trail(int(slot), footprints.steps[slot]);
    things();
    shots();
    npcs();
    for (const PlayerHolder& holder : f.players()) character(holder);
    notes();
    return std::move(picture);
  }

 private:
  void trail(int slot, const std::vector<Vec2>& steps) {
    for (size_t i = 1; i < steps.size(); i++)
      picture.line(point(steps[i - 1]), point(steps[i]), ownerColour(slot).faded(float(i) / float(steps.size())), 0.2);
  }

  void zone() {
    if (const DominanceSpecificData* held = f.Global().modeSpecific.get<DominanceSpecificData>())
      for (size_t i = 0; i < mapData(f).dominancePlaces.size(); i++) {
        const Circle& place = mapData(f).dominancePlaces[i];
        int team = held->controllingTeams[i];
        picture.ring(point(place.center), real(place.radius),
                     team == NO_TEAM ? Colour::hex(0xffffff, 0.7f) : colourOf(team), 0.3);
      }
    const ReducingData* circle = f.Global().mapData.data.get<ReducingData>();
    if (!circle) return;
    if (circle->radius > 0)
      picture.ring(point(circle->usedCenter), real(circle->radius), Colour::hex(0xff5252, 0.9f), 0.25);
    if (circle->nextSafeRadius > 0)
      picture.ring(point(circle->nextCenter), real(circle->nextSafeRadius), Colour::hex(0xffffff, 0.6f), 0.12);
  }

  void things() {
    for (auto [entity, collider, transform, live] : f.each<Collider2D, Transform2D, LiveData>()) {
      if (!live.hp || f.has<PlayerCharacter>(entity)) continue;
      Colour colour = f.has<Barrel>(entity)    ? Colour::hex(0xe53935)
                      : f.has<Vehicle>(entity) ? Colour::hex(0x90a4ae)
                                               : Colour::hex(0xc49a6c);
      if (live.myOwner.valid()) colour = ownerColour(live.myOwner);
      if (collider.shape.kind == Shape2D::CIRCLE)
        picture.circle(point(transform.Position), real(collider.shape.radius()), colour);
      else picture.box(point(transform.Position), point(collider.shape.extents), real(transform.Rotation), colour);
    }
    for (auto [entity, mech, transform] : f.each<Payload, Transform2D>()) {
      Colour colour = mech.controlingTeam < 2 ? colourOf(mech.controlingTeam) : Colour::hex(0xffffff);
      picture.box(point(transform.Position), {1.2, 1.8}, real(transform.Rotation), colour);
      label(transform.Position, "MECH", 0.7, Colour::hex(0x10131a));
    }
    for (auto [entity, pad, transform] : f.each<JumpPad, Transform2D>())
      picture.ring(point(transform.Position), 1, Colour::hex(0x18ffff), 0.2);
    for (auto [entity, area, transform, collider] : f.each<DamageArea, Transform2D, Collider2D>())
      picture.circle(point(transform.Position), real(collider.shape.radius()), Colour::hex(0xff6d00, 0.3f));
    for (auto [entity, item, transform] : f.each<TakeableItemData, Transform2D>()) {
      static constexpr unsigned COMMON[] = {0xb0bec5, 0xffd600, 0x76ff03, 0xff4081};
      if (const CommonItemType* common = item.common())
        picture.circle(point(transform.Position), 0.25, Colour::hex(COMMON[size_t(*common)]));
      else if (const GadgetType* gadget = item.gadget())
        label(transform.Position, nameOf(*gadget).substr(0, 4), 0.7, Colour::hex(0x80ffea));
    }
  }

  void shots() {
    for (auto [entity, bullet, transform] : f.each<Bullet, Transform2D>()) {
      Vec2 tail = transform.Position - transform.Up() * Fixed(1);
      picture.line(point(tail), point(transform.Position), Colour::hex(0xfff59d), 0.12);
    }
    for (auto [entity, grenade, transform] : f.each<Grenade, Transform2D>())
      picture.circle(point(transform.Position), 0.3, Colour::hex(0x212121));
  }

  void npcs() {
    for (auto [entity, zombie, transform, live] : f.each<Zombie, Transform2D, LiveData>())
      if (live.hp) label(transform.Position, "Z", 0.8, Colour::hex(0xffffff));
    for (auto [entity, npc, transform, live] : f.each<SimpleNPC, Transform2D, LiveData>())
      if (live.hp) label(transform.Position, "M", 0.8, Colour::hex(0xffffff));
    for (auto [entity, boss, transform, live] : f.each<HeroBoss, Transform2D, LiveData>())
      if (live.hp) label(transform.Position, "BOSS", 1, Colour::hex(0xff4081));
  }

  void character(const PlayerHolder& holder) {
    const Transform2D* transform = f.get<Transform2D>(holder.character);
    const LiveData* live = f.get<LiveData>(holder.character);
    if (!transform || !live) {
      if (holder.state == PlayerState::Dead)
        label(holder.diePosition, "x", 1.2, ownerColour(holder.player).faded(0.6f));
      return;
    }
    if (!live->hp) return label(transform->Position, "x", 1.2, ownerColour(holder.player).faded(0.6f));
    double radius = real(characterDefinition(f).shape.radius());
    Point at = point(transform->Position);
    picture.circle(at, radius + 0.12, Colour::hex(0x10131a));
    picture.circle(at, radius, ownerColour(holder.player));
    picture.line(at, point(transform->Position + transform->Up() * Fixed(1)), Colour::hex(0xffffff), 0.15);
    picture.arc(at, radius + 0.3, 1.5708, 1.5708 + 6.2832 * live->hp / std::max<int>(live->maxHP, 1),
                Colour::hex(0x69f0ae), 0.16);
    if (const AimData* aim = f.get<AimData>(holder.character))
      if (const Transform2D* target = f.get<Transform2D>(aim->aimed))
        picture.line(at, point(target->Position), Colour::hex(0xff1744, 0.35f), 0.06);
    label(transform->Position, std::to_string(holder.player.slot()), 0.7, Colour::hex(0x10131a));
  }

  void notes() {
    Point corner = point(mapData(f).mapAreaDefinition.rightBottom);  // the notes cover all to the right of it
    picture.fill(
        {{corner.x + 1, corner.y + 99}, {corner.x + 99, corner.y + 99}, {corner.x + 99, -999}, {corner.x + 1, -999}},
        Colour::hex(0x141821));
    const int played = f.Number - SessionConfig().rollbackWindow;  // which is the number of the first frame
    picture.note(std::string(nameOf(f.Config().gameType)) + ", second " + std::to_string(played / f.updateRate()));
    for (const PlayerHolder& holder : f.players()) {
      const RuntimePlayer* player = f.GetPlayerOrBotData(holder);
      const LiveData* live = f.get<LiveData>(holder.character);
      const Weapon* weapon = f.get<Weapon>(holder.character);
      char line[160];
      std::snprintf(line, sizeof line, "%2d %-13s %-12s hp %4d/%-4d k %4d  ammo %3d  kills %d  scraps %d",
                    holder.player.slot(), player ? std::string(nameOf(player->playerAbility)).c_str() : "-",
                    std::string(nameOf(holder.state)).c_str(), live ? live->hp : 0, live ? live->maxHP : 0,
                    live ? live->kevlar : 0, weapon ? weapon->ammo : 0, holder.killed, holder.scraps);
      picture.note(line, ownerColour(holder.player));
    }
  }

  Colour ownerColour(PlayerRef player) const {
    return colourOf(f.Config().IsTeamGame() ? f.Global().playerHolders[player].team : player.slot());
  }
  void label(Vec2 at, std::string_view text, double size, Colour colour) {
    picture.text(point(at), text, size, colour);
  }

  Frame& f;
  Picture picture;
};
}  // namespace

void Footprints::look(Frame& f) {
  constexpr size_t LENGTH = 8 * 6;
  if (f.Number % 10) return;
  for (const PlayerHolder& holder : f.players()) {
    std::vector<Vec2>& way = steps[size_t(holder.player.slot())];
    const Transform2D* transform = f.get<Transform2D>(holder.character);
    if (!transform || holder.state != PlayerState::Live) way.clear();
    else way.push_back(transform->Position);
    if (way.size() > LENGTH) way.erase(way.begin());
  }
}

Picture matchPicture(Frame& f, const Footprints& footprints, double pixelsPerUnit) {
  return Drawing(f, pixelsPerUnit).draw(footprints);
}
