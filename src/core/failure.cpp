/*
 * Throws failures, and sorts whatever exception is in flight into one, so that callers have a
 * single type to handle.
 */
#include "core/failure.h"

#include <cstdio>
#include <new>
#include <stdexcept>

Failure::Failure(FailureCode code, FailureMessage message, std::string detail)
    : code(code), message(message), detail(std::move(detail)) {
  // The text is made here, where what() can return it without allocating; it is cut to 15
  // characters.
  std::snprintf(summary_, sizeof summary_, "failure %d", code);
}

void RaiseFailure(FailureCode code, FailureMessage message, std::string detail) {
  throw Failure(code, message, std::move(detail));
}

void FailProgramError(std::source_location where) {
  std::fprintf(stderr, "program error at %s:%u\n", where.file_name(), static_cast<unsigned>(where.line()));
  RaiseFailure(kErrProgramError);
}

Failure CurrentFailure() {
  try {
    // Throws the current exception again to sort it by type. With none in flight this ends the
    // program.
    throw;
  } catch (const Failure& failure) {
    return failure;
  } catch (const std::bad_alloc&) {
    return Failure(kErrOutOfMemory);
  } catch (const std::length_error&) {
    return Failure(kErrOutOfMemory);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "program error: %s\n", error.what());
    return Failure(kErrProgramError);
  } catch (...) {
    return Failure(kErrProgramError);
  }
}
