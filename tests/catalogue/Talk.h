// Exchanges raw bytes with a server.
#pragma once
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include "catalogue/HTTPServer.h"

// Sends these bytes, and returns everything that the server responds until it closes the connection.
inline std::string talk(const HTTPServer& server, std::string_view bytes) {
  int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{AF_INET, htons(uint16_t(server.port())), {htonl(INADDR_LOOPBACK)}, {}};
  EXPECT_EQ(connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
  send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL);
  shutdown(connection, SHUT_WR);
  std::string all;
  char part[4096];
  for (ssize_t count; (count = recv(connection, part, sizeof part, 0)) > 0;) all.append(part, size_t(count));
  close(connection);
  return all;
}
