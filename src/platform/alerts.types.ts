export interface AlertButton {
  text: string
  style?: 'default' | 'cancel' | 'destructive'
  onPress?: () => void
}

export interface Alerts {
  /**
   * Shows an alert over everything else and gives the index of the pressed button, or -1 when it was
   * dismissed, which always means no. Alerts shown meanwhile wait for their turn. Without buttons it
   * has one, with the system's word for agreement.
   */
  show(title: string, message?: string, buttons?: readonly AlertButton[]): Promise<number>
}
