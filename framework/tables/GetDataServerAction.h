#pragma once
// The download of everything that the server knows of a player, with the tables that changed there. Each feature takes
// its part of the reply:
//
//   download->AddData<PlayerTrophiesDataRaw>(trophies, "playerData/trophies");
//
// The tables come first: features may read them while they load.

#include "framework/modules/DataAccessObject.h"
#include "framework/server/LoginActions.h"
#include "framework/tables/Sheets.h"

namespace Corvane::Core {

class TablesModule;

struct GetDataServerResult : DatabaseResultObject {
  std::optional<std::vector<DatabaseSheet>> sheets;  // only those that changed
  std::optional<DatabaseConfiguration> configuration;
  REPLY(DatabaseResultObject, sheets, configuration)
};

// Whoever subscribes to this on the event bus hears of every finished download.
class IGetDataServerAction {
 public:
  virtual ~IGetDataServerAction() = default;
  bool isLogin() const { return m_IsLogin; }
  void setIsLogin(bool isLogin) { m_IsLogin = isLogin; }

 private:
  bool m_IsLogin = false;
};

// The part of a download that doesn't depend on the type of the reply.
class TablesDownload : public IGetDataServerAction {
 protected:
  TablesDownload(TablesModule& tables, TextMap& form);  // tells the server which device asks, and for which tables
  void updateTables(GetDataServerResult& result);

 private:
  engine::Ref<TablesModule> m_Tables;
};
template <class TResult> class DownloadAction : public ServerActionOf<TResult>, public TablesDownload {
 public:
  // Asks for another variant than that of the loaded tables.
  void setConfigsVariant(const std::string& variant) { this->postData.set("requestedVariant", variant); }

 protected:
  explicit DownloadAction(TablesModule& tables)
      : ServerActionOf<TResult>("getplayerdata"), TablesDownload(tables, this->postData) {}
  void OnSuccess() override { updateTables(*this->serverResult); }
};

class DataReceivers {
 public:
  // `place` is a path within the reply; empty: the whole reply.
  template <class Raw> void add(IDataAccessObject& object, const std::string& place) {
    m_All.push_back({&object, object.life(), place.empty() ? "" : "/" + place,
                     [](IDataAccessObject& receiver, const std::string& text) {
                       Raw raw{};
                       readJsonText(text, raw);
                       receiver.LoadObject(raw);
                     }});
  }
  void handOut(const std::string& reply) const;

 private:
  struct Receiver {
    IDataAccessObject* object;
    engine::Handle life;  // tells whether `object` still exists: its scene may have been unloaded
    std::string place;
    void (*load)(IDataAccessObject& receiver, const std::string& text);
  };
  std::vector<Receiver> m_All;
};

template <class TResult> class GetDataServerAction : public DownloadAction<TResult> {
 public:
  explicit GetDataServerAction(TablesModule& tables) : DownloadAction<TResult>(tables) {}
  template <class Raw> void AddData(IDataAccessObject& object, const std::string& place) {
    m_Receivers.add<Raw>(object, place);
  }
  void AddData(const DataReceivers& all) { m_Receivers = all; }

 protected:
  void OnSuccess() override {
    DownloadAction<TResult>::OnSuccess();
    m_Receivers.handOut(m_Reply);
  }
  void readResult(const std::string& response) override {
    DownloadAction<TResult>::readResult(response);
    m_Reply = response;
  }

 private:
  DataReceivers m_Receivers;
  std::string m_Reply;
};

// Instead of taking one part of the reply, a manager can read what it wants from the whole of it.
template <class TResult> struct IPlayerDataManager {
  virtual ~IPlayerDataManager() = default;
  virtual void ProcessPlayerData(const TResult& result) = 0;
};
template <class TResult> class GetDataServerActionNew : public DownloadAction<TResult> {
 public:
  explicit GetDataServerActionNew(TablesModule& tables) : DownloadAction<TResult>(tables) {
    this->postData.set("localeAndRegion", deviceLocale());
  }
  void AddPlayerDataManager(IPlayerDataManager<TResult>& manager) { m_Managers.emplace_back(manager); }

 protected:
  void OnSuccess() override {
    DownloadAction<TResult>::OnSuccess();
    for (const auto& manager : m_Managers)
      if (manager) manager->ProcessPlayerData(*this->serverResult);
  }

 private:
  std::vector<engine::Ref<IPlayerDataManager<TResult>>> m_Managers;
};

}  // namespace Corvane::Core
