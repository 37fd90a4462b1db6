#pragma once
// The designers' spreadsheets, as they are online. Somebody signs in once in a browser (OAuth 2.0); from then on
// `./run import-sheets` reads what his account may read. It writes nothing there.

#include "engine/core/Task.h"
#include "framework/basics/Cancellation.h"
#include "framework/server/HttpPost.h"
#include "tools/names/Fields.h"

namespace Corvane::Core {

// How the tool introduces itself, and the addresses that it asks. clientId and clientSecret come from the tool's
// registration with the identity provider.
struct GoogleCloudAppClientInfo {
  std::string clientId, clientSecret;
  std::string accounts = "https://accounts.google.com", drive = "https://www.googleapis.com",
              spreadsheets = "https://sheets.googleapis.com";
  FIELDS(clientId, clientSecret, accounts, drive, spreadsheets)
};

struct SpreadsheetTokens {
  std::string accessToken, refreshToken;  // accessToken is renewed with refreshToken
  double expires = 0;                     // Unix seconds
  FIELDS(accessToken, refreshToken, expires)
};

struct SheetsListItem {
  std::string id, name;
  FIELDS(id, name)
  std::string ToString() const { return name + " (" + id + ")"; }
};

// One tab of a spreadsheet.
struct SheetInfoItem {
  std::string title;
  int rowCount = -1, columnCount = -1;
  std::string ToString() const;
  std::string GetA1Range() const;  // the whole tab, such as "Heroes!A1:L40"
};

struct Spreadsheet {
  using Lines = std::vector<std::vector<std::string>>;  // cells as they are displayed
  struct Sheet {
    std::string name;
    Lines data;
  };
  std::vector<Sheet> sheets;
};

// Its tasks throw std::runtime_error with the reason, if a request fails.
class GoogleSpreadsheetsService : public engine::Referable {
 public:
  static constexpr int PORT = 8888;  // port of this machine to which the browser returns after the sign-in
  // The tokens are kept in `tokenFile`, which only its owner can read.
  GoogleSpreadsheetsService(GoogleCloudAppClientInfo client, std::string tokenFile);

  bool IsAuthorized() const { return !m_Tokens.refreshToken.empty(); }
  bool expired() const;

  // Gives openBrowser the address of the sign-in page, and waits until somebody has signed in there. False: it was
  // cancelled.
  engine::Task<bool> signIn(std::function<void(const std::string& address)> openBrowser, Cancellation cancellation);

  // `filter` is added to the search's conditions, such as "and name contains 'Heroes'"; it may be empty.
  engine::Task<std::vector<SheetsListItem>> GetSpreadsheets(std::string filter);
  engine::Task<std::vector<SheetInfoItem>> GetSpreadsheetInfo(std::string spreadsheetId);
  engine::Task<Spreadsheet::Lines> GetSheetData(std::string spreadsheetId, std::string range);
  engine::Task<Spreadsheet> DownloadSpreadsheet(std::string spreadsheetId);

 private:
  engine::Task<> GetRefreshAndAccessToken(std::string authorizationCode, std::string verifier);
  engine::Task<> RefreshAccessToken();
  engine::Task<> askForToken(std::vector<std::pair<std::string, std::string>> form);
  engine::Task<std::string> get(std::string url);
  std::string addressOf(const std::string& spreadsheetId) const;

  GoogleCloudAppClientInfo m_Client;
  SpreadsheetTokens m_Tokens;
  std::string m_TokenFile;
};

}  // namespace Corvane::Core
