#pragma once
// A room of the relay: its members, what they tell about it and themselves, and their match. Everybody hears of changes
// in the same order.

#include <functional>
#include <set>

#include "framework/realtime/RelayMessages.h"
#include "lockstep/session/InputAuthority.h"

class RelayRoom {
 public:
  using Properties = Corvane::Core::Properties;
  static constexpr size_t MOST_AWAITED = 100;  // users for whom it keeps places
  static size_t bytesOf(Properties properties);
  static bool mayHave(const Properties& properties);  // whether a room may have these properties
  using Message = Corvane::Core::FromRelay;
  using Send = std::function<void(int device, const Message& message)>;

  // The game's version, and the name of a room or lobby in it: players of other versions don't meet.
  using Place = std::pair<std::string, std::string>;

  RelayRoom(Place place, Place lobby, const Corvane::Core::relay::Create& wanted, Send send);

  // Whether a user may come in; `more` are those for whom he wants places, too.
  bool hasPlaceFor(const std::string& user, const std::vector<std::string>& more) const;
  bool hasSeatOf(const std::string& user) const;
  // A room with a list of guests belongs to a party: friends know its name, and nobody else comes in by chance.
  bool hasGuests() const { return m_Properties.contains(Corvane::Core::RoomProperty::GUESTS); }
  bool isFor(const std::string& user) const;  // by its list of guests, if it has one
  std::vector<int> uninvited() const;         // devices that are in it, though it isn't for them
  // Whether `host` opened this party, and both he and another user from the guest list in `wanted` still have seats.
  bool isPartyOf(const std::string& host, const Properties& wanted) const;
  void enter(int device, const std::string& user, const std::string& name, const Properties& properties,
             const std::vector<std::string>& expectedUsers);
  void leave(int device, bool keepsSeat);
  void endSeatOf(const std::string& user);  // if he is away
  // Keeps the match if nobody plays it any more, as a player has lost his connection; call it before `leave`.
  void awaitLast();
  bool isEmpty() const { return presentCount() == 0 && !isAwaited(); }
  bool isAlone() const { return presentCount() == 1; }  // only one user is there

  bool setRoom(int device, const Corvane::Core::relay::SetRoom& wanted);  // false: refused
  void setMember(int device, const Properties& changes);
  void raise(int device, const Corvane::Core::relay::Raise& event);
  void play(int device, std::span<const uint8_t> message);  // a message of a match's session
  void tick();                                              // 60 times a second

  bool isOpen() const { return flag(Corvane::Core::RoomProperty::IS_OPEN); }
  bool isVisible() const { return flag(Corvane::Core::RoomProperty::IS_VISIBLE); }
  bool isPlaying() const { return m_Authority && m_Authority->started(); }
  Corvane::Core::ListedRoom listed() const;
  const Properties& properties() const { return m_Properties; }
  const std::string& name() const { return place.second; }
  const Place place, lobby;

 private:
  struct Member : Corvane::Core::RoomMember {
    int device = -1;
    int64_t seatEnds = 0;  // a tick; for a member who is away
    int64_t saidAt = 0;    // tick at which `said` was last set to 0
    size_t said = 0;       // bytes that other members got from him since `saidAt`
  };
  Member* memberOf(int device);
  bool maySay(Member& member, size_t bytes) const;
  bool mayTell(Member& member, const Properties& changes) const;  // whether he may tell everybody of these changes
  std::optional<int64_t> number(const char* property) const;
  bool flag(const char* property) const;
  std::vector<std::string> expectedUsers() const;
  int freePlaces() const;
  int presentCount() const;
  bool isAwaited() const;
  void chooseMaster();
  void endSeat(const Member& member);
  void remove(const Member& member);
  void tell(const Message& message, int except = -1);

  std::vector<std::string> m_Listed;
  std::string m_Host;  // the user who opened the room
  Properties m_Properties;
  std::vector<std::unique_ptr<Member>> m_Members;  // in the order of their coming
  int m_LastNumber = 0, m_Master = 0;
  int64_t m_Tick = 0, m_AwaitsUntil = 0;  // m_AwaitsUntil: the tick until which a match is kept whose players are gone
  bool m_HasBegunBattle = false;          // of a party: its leader begins a battle by a change with `expected` values
  std::unique_ptr<InputAuthority> m_Authority;
  Send m_Send;
};
