/** The kit behind the chat between nearby phones. No build has it yet: each call ends at once and does nothing. */
export const Bridgefy = {
  /** Forgets what the kit keeps of the previous user. */
  destroy(): void {},
  /** Ends the running chat. */
  stop(): void {},
};
