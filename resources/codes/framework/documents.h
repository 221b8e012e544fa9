/*
 * Numbers for saving, reverting and closing documents. Besides failures and alerts, it names many
 * short texts that serve as parts of messages, so a change of wording in one can affect more than
 * one sentence. The operation names come from the list of file operations, the message parts from
 * the framework list.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr FailureCode kErrNoFileToRevertTo = -20001;
inline constexpr FailureCode kErrFileOfOtherDocument = -20003;

inline constexpr AlertNumber kAlertChangedOnDisk = 133;
/* The numbers 3004 to 3007, between this alert and the revert alert, belong to the number alerts
   in controls.h. */
inline constexpr AlertNumber kAlertSaveChanges = 3003;
inline constexpr AlertNumber kAlertRevert = 3008;
inline constexpr AlertNumber kAlertSavedAlready = 30001;

inline constexpr ListItem kTextSaveOperation = {kListFileOperations, 2};
inline constexpr ListItem kTextRevertOperation = {kListFileOperations, 3};
inline constexpr ListItem kTextSaveAsOperation = {kListFileOperations, 7};
inline constexpr ListItem kTextSaveCopyOperation = {kListFileOperations, 8};
/* The message parts take positions 9 to 22 of the framework list except 11, which is the text for
   nothing to undo in application.h. */
inline constexpr ListItem kTextBeforeClosing = {kListFramework, 9};
inline constexpr ListItem kTextBeforeQuitting = {kListFramework, 10};
/* The save and revert texts come in pairs at neighbouring positions: 12 with 13 for the condition,
   then 14 with 15 for going ahead anyway. */
inline constexpr ListItem kTextIfYouSave = {kListFramework, 12};
inline constexpr ListItem kTextIfYouRevert = {kListFramework, 13};
inline constexpr ListItem kTextSaveAnyway = {kListFramework, 14};
inline constexpr ListItem kTextRevertAnyway = {kListFramework, 15};
inline constexpr ListItem kTextChangesAreLost = {kListFramework, 16};
inline constexpr ListItem kTextCopyHoldsLess = {kListFramework, 17};
inline constexpr ListItem kTextFileIsDeleted = {kListFramework, 18};
inline constexpr ListItem kTextFileIsReplaced = {kListFramework, 19};
inline constexpr ListItem kTextWholeDocument = {kListFramework, 20};
inline constexpr ListItem kTextChangesToDocument = {kListFramework, 21};
inline constexpr ListItem kTextAnd = {kListFramework, 22};
