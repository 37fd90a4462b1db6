#pragma once
// Events that open the windows about clans, friends, letters and chats. Any code may publish them:
//
//   m_EventAggregator->Publish(OpenClan{profile.clan.id});

#include <functional>

#include "game/requests/Rewards.h"

namespace QV::Events {

enum class ClanTab { Members, Levels, Manage, Requests };
enum class SocialTab { Clan, Events, Friends };

struct OpenClan {  // the clan's details
  std::string id;  // none: the player's own clan
  ClanTab tab = ClanTab::Members;
};
struct OpenSocial {  // the social screen
  SocialTab tab = SocialTab::Clan;
};
struct OpenJoinParty {  // asks for a party's code
  std::string code;     // what the field already contains
};
struct OpenInbox {        // letters
  std::string messageId;  // the one to read; none: the list
};
struct InboxMessageArrived {  // a reply of the server brought a letter for the inbox
  Server::DatabaseMessage message;
};
struct OpenChat {         // the chat's dialog
  bool isGlobal = false;  // false: the dialog chooses the channel
};

}  // namespace QV::Events

namespace QV::Gui::Clan {

// What the clans' dialog shows for questions, results and errors. Whoever publishes it as an event opens that dialog.
struct ClanGenericSettings {
  bool positive = false;               // true: the dialog is yellow; false: red
  std::string title;                   // this and all other texts may be given as text ids
  std::string text1, text2;            // the second one may be empty
  std::string buttonText;              // none: "ID_Confirm"
  std::function<void()> buttonAction;  // none: there is no button
  bool buttonActionHides = true;
  bool hideXButton = false;        // then the back key doesn't close the dialog, either
  std::function<void()> answered;  // called once, however the dialog ends

  static ClanGenericSettings CreateData() { return {}; }
};

}  // namespace QV::Gui::Clan
