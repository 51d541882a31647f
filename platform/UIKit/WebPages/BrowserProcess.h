// Runs the browser as a separate process, and exchanges messages with it over a pipe. All its files are in a temporary
// home folder. The process and the folder are removed with this object, or when the program ends, even by a crash.
#pragma once
#include <map>
#include <string>
#include <string_view>

#include "platform/UIKit/WebPages/BrowserAuthorities.h"
#include "platform/UIKit/WebPages/BrowserProxies.h"

class BrowserProcess {
 public:
  struct Servers {
    BrowserAuthorities authorities;
    BrowserProxies proxies;
    std::map<std::string, std::string> hostOverrides;  // the addresses that are used instead of those of these hosts
    bool operator==(const Servers&) const = default;
  };
  struct Device {  // the device for which sites lay out their pages
    bool isTablet;
    std::string languages;  // separated by commas, the preferred one first
    bool operator==(const Device&) const = default;
  };
  // If the browser can't be started, `read` returns false at once.
  BrowserProcess(const Servers& servers, const Device& device, double scale);
  ~BrowserProcess();
  BrowserProcess(const BrowserProcess&) = delete;

  void write(std::string_view message) const;
  bool read(std::string& message);  // waits for the next message; false once the browser has ended
  void stopReading() const;         // makes `read` return false, also if it is waiting

  std::string downloads() const { return home_ + "/downloads"; }  // a folder that only this object's browser writes to

 private:
  const std::string home_;
  int pipe_ = -1;         // for both directions
  int keeper_ = -1;       // the process that ends the browser and removes its files
  int keeperInput_ = -1;  // when this end of a pipe closes, the keeper starts to do so
  std::string received_;  // what has arrived of the next messages
};
