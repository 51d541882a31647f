// The browser as a program of its own, which is spoken to over a pipe. It has a private home, which holds all that it
// writes. Both go with this object, or with the program, however that ends.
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
    std::map<std::string, std::string> detours;  // where hosts are reached that are elsewhere
    bool operator==(const Servers&) const = default;
  };
  struct Device {  // for which sites make their pages
    bool isTablet;
    std::string languages;  // the preferred one first, with commas between them
    bool operator==(const Device&) const = default;
  };
  // One that can't be started falls silent at once.
  BrowserProcess(const Servers& servers, const Device& device, double scale);
  ~BrowserProcess();
  BrowserProcess(const BrowserProcess&) = delete;

  void write(std::string_view message) const;
  bool read(std::string& message);  // waits for the next one; false once it has gone
  void fallSilent() const;          // ends the wait

  std::string downloads() const { return home_ + "/downloads"; }  // a folder that only this object's browser writes to

 private:
  const std::string home_;
  int pipe_ = -1;   // both ways
  int leash_ = -1;  // the browser's keeper holds the other end, and ends it when this one goes
  int keeper_ = -1;
  std::string arrived_;
};
